import { cn } from '@quorvel/core/lib/cn.ts'
import type { MouseEvent } from 'react'
import { useVoiceMeter } from './dictation.ts'

/** Pressing a control leaves the caret in the text. */
export const keepFocusInComposer = (event: MouseEvent): void => event.preventDefault()

export const RecDot = ({ className = 'bg-destructive' }: { className?: string }) => (
  <span
    aria-hidden
    className={cn('size-2 flex-none animate-pulse rounded-full motion-reduce:animate-none', className)}
  />
)

/** How long the recording is. */
export function Elapsed({ className }: { className?: string }) {
  const seconds = useVoiceMeter(({ elapsedMs }) => Math.floor(elapsedMs / 1000))
  return (
    <span className={cn('tabular-nums', className)}>
      {Math.floor(seconds / 60)}:{String(seconds % 60).padStart(2, '0')}
    </span>
  )
}
