import { cn } from '@quorvel/core/lib/cn.ts'
import type { RateLimitTone, RateLimitWindowView } from '@quorvel/core/usage/rate-limits.ts'

export const FILL_TONE: Record<RateLimitTone, string> = {
  normal: 'bg-foreground/70',
  warning: 'bg-warning',
  critical: 'bg-destructive',
}
export const TEXT_TONE: Record<RateLimitTone, string> = {
  normal: 'text-muted-foreground',
  warning: 'text-warning',
  critical: 'text-destructive',
}

/** The filled part of the bar in percent. */
export const shownShare = ({ limited, used = 0 }: RateLimitWindowView): number => (limited ? 100 : Math.min(100, used))

/** Shows how much of a rate limit is used. The thin mark shows the usage expected at a steady pace. */
export function Meter({ view, label }: { view: RateLimitWindowView; label: string }) {
  const share = shownShare(view)
  return (
    <div
      role="meter"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(share)}
      className="relative h-2 rounded-full bg-muted"
    >
      <div className={cn('h-full rounded-full', FILL_TONE[view.tone])} style={{ width: `${share}%` }} />
      {view.elapsedPercent !== undefined && !view.limited && (
        <span
          aria-hidden
          className="absolute -inset-y-0.5 w-0.5 -translate-x-1/2 rounded-full bg-foreground"
          style={{ left: `${view.elapsedPercent}%` }}
        />
      )}
    </div>
  )
}
