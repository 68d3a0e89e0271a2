import { cn } from '@quorvel/core/lib/cn.ts'

/** Something waits there. */
export const UnreadDot = ({ className }: { className?: string }) => (
  <span aria-hidden className={cn('size-2 flex-none rounded-full bg-brand', className)} />
)
