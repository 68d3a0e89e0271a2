import { cn } from '@quorvel/core/lib/cn.ts'

/** Opening and closing have separate durations and easings, which themes can set. */
const timing = cn(
  'duration-(--dialog-enter-duration) ease-(--dialog-enter-easing)',
  'data-ending-style:duration-(--dialog-exit-duration) data-ending-style:ease-(--dialog-exit-easing)',
  'data-starting-style:opacity-0 data-ending-style:opacity-0 motion-reduce:transition-none',
)

export const overlay = cn('fixed inset-0 z-50 bg-overlay transition-opacity', timing)

export const dialogMotion = cn(
  'transition-[opacity,scale] data-starting-style:scale-95 data-ending-style:scale-95',
  timing,
)

/** The box of a dialog. It is centred in the safe-area layer, and its size is relative to that layer. */
export const dialogSurface = cn(
  'fixed top-1/2 left-1/2 grid grid-cols-1 max-h-[calc(100%-2rem)] w-[calc(100%-2rem)] -translate-1/2 gap-4',
  'overflow-x-clip overflow-y-auto overscroll-contain rounded-dialog border border-surface-border bg-popover p-5',
  'text-body text-popover-foreground shadow-floating outline-none',
)
