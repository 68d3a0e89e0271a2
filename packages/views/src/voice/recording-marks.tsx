import { cn } from '@quorvel/core/lib/cn.ts'
import type { MouseEvent } from 'react'
import { useVoiceMeter } from './dictation.ts'

/** Keeps the focus, and so the caret, in the editor when a control is pressed. */
export const keepFocusInComposer = (event: MouseEvent): void => event.preventDefault()

export const RecDot = ({ className = 'bg-destructive' }: { className?: string }) => (
  <span
    aria-hidden
    className={cn('size-2 flex-none animate-pulse rounded-full motion-reduce:animate-none', className)}
  />
)

export const minutesAndSeconds = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`

/** The running recording's length. */
export function Elapsed({ className }: { className?: string }) {
  const seconds = useVoiceMeter(({ elapsedMs }) => Math.floor(elapsedMs / 1000))
  return <span className={cn('tabular-nums', className)}>{minutesAndSeconds(seconds)}</span>
}
