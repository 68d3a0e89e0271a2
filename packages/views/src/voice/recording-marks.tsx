/*
 * Draws the marks of a running recording: a pulsing dot and the elapsed time.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { formatElapsed } from '@quorvel/core/lib/two-digits.ts'
import { useVoiceMeter } from './dictation.ts'

export const RecDot = ({ className = 'bg-destructive' }: { className?: string }) => (
  <span
    aria-hidden
    className={cn('size-2 flex-none animate-pulse rounded-full motion-reduce:animate-none', className)}
  />
)

/** The running recording's length. */
export function Elapsed({ className }: { className?: string }) {
  // Flooring to whole seconds keeps the result at 1 from 1000 to 1999 ms, although the meter
  // reports far more often.
  const seconds = useVoiceMeter(({ elapsedMs }) => Math.floor(elapsedMs / 1000))
  return <span className={cn('tabular-nums', className)}>{formatElapsed(seconds)}</span>
}
