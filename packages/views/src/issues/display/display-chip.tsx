import { cn } from '@quorvel/core/lib/cn.ts'
import { Toggle, type ToggleProps } from '@quorvel/ui/components/toggle.tsx'

// An unpressed chip never fills under the pointer: in the light theme that would look the same as a pressed one.
const chipClass = [
  'max-w-40 min-w-0 font-normal text-muted-foreground',
  'not-data-pressed:[--hover:0%] not-data-pressed:[--press:0%]',
  'not-data-pressed:hover:border-muted-foreground not-data-pressed:hover:text-foreground',
  'data-pressed:border-transparent data-pressed:[--hover:45%] data-pressed:[--toward:var(--popover)]',
]

/** Something that a display panel shows or hides. */
export const DisplayChip = ({ className, ...props }: ToggleProps) => (
  <Toggle variant="outline" size="sm" className={cn(chipClass, className)} {...props} />
)
