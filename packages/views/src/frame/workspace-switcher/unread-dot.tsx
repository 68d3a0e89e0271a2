import { cn } from '@quorvel/core/lib/cn.ts'

/** A dot that marks a workspace with unread notifications. */
export const UnreadDot = ({ className }: { className?: string }) => (
  <span aria-hidden className={cn('block size-2 flex-none rounded-full bg-brand', className)} />
)
