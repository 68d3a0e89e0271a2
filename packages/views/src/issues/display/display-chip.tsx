import { cn } from '@quorvel/core/lib/cn.ts'
import { Toggle, type ToggleProps } from '@quorvel/ui/components/toggle.tsx'

// Chips that aren't pressed have no background on hover. In the light theme they would otherwise look like pressed ones.
const chipClass = [
  'max-w-40 min-w-0 font-normal text-muted-foreground',
  'not-data-pressed:[--hover:0%] not-data-pressed:[--press:0%]',
  'not-data-pressed:hover:border-muted-foreground not-data-pressed:hover:text-foreground',
  'data-pressed:border-transparent data-pressed:[--hover:45%] data-pressed:[--toward:var(--popover)]',
  // The same variants as in the toggle's own classes, so that these replace them.
  'aria-pressed:data-pressed:text-(--display-chip-pressed-color,var(--accent-foreground))',
  'aria-pressed:data-pressed:[--fill:var(--display-chip-pressed-background,var(--accent))]',
]

/** A toggle for a field that can be shown or hidden. */
export const DisplayChip = ({ className, ...props }: ToggleProps) => (
  <Toggle variant="outline" size="sm" className={cn(chipClass, className)} {...props} />
)
