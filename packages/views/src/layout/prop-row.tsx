import { cn } from '@quorvel/core/lib/cn.ts'
import { useId, type ReactNode } from 'react'

export interface PropRowProps {
  label: ReactNode
  children: ReactNode
  /** Whether the value can be clicked. Set to false for a read-only value. */
  interactive?: boolean
}

/** A label and its value in a properties panel. The parent must be a grid with two columns. */
export function PropRow({ label, children, interactive = true }: PropRowProps) {
  const labelId = useId()
  return (
    <div
      role="group"
      aria-labelledby={labelId}
      data-slot="prop-row"
      className={cn(
        'col-span-2 -mx-2 grid grid-cols-subgrid items-start rounded-sm px-2',
        interactive && 'hover:bg-surface-hover',
      )}
    >
      {/* With this padding, one line is 32 pixels high, and the first of two lines aligns with the value. */}
      <div id={labelId} className="flex min-w-0 items-center gap-1.5 py-[7px] text-muted-foreground">
        {label}
      </div>
      {/* The padding leaves room for the background of a picker's button, which is wider than its text, and the margin for
        its focus ring. */}
      <div className="-mx-1.5 flex min-h-8 min-w-0 items-center gap-1.5 overflow-clip px-1.5 [overflow-clip-margin:4px]">
        {children}
      </div>
    </div>
  )
}
