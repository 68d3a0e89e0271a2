import { cn } from '@quorvel/core/lib/cn.ts'

export interface ShimmerTextProps {
  /** A short text. */
  children: string
  active?: boolean
  /** Space it with margins only: the moving copy starts at the label's edge. */
  className?: string
}

/** Says what goes on now. Light runs over the text: a window slides along, and a brighter copy inside slides back, so no letter moves. */
export function ShimmerText({ children, active = true, className }: ShimmerTextProps) {
  return (
    <span
      data-slot="shimmer-text"
      className={cn('relative inline-block overflow-hidden whitespace-nowrap text-muted-foreground', className)}
    >
      {children}
      {active && (
        <span aria-hidden className="shimmer-window motion-reduce:hidden">
          <span>{children}</span>
        </span>
      )}
    </span>
  )
}
