import { cn } from '@quorvel/core/lib/cn.ts'
import { usePresence } from '../../popups/use-presence.ts'

/** The dot of an unread row. It shrinks when the row is marked as read, and the title moves into the free space. */
export function InboxUnreadDot({ shown, className }: { shown: boolean; className?: string }) {
  const { ref, presence } = usePresence<HTMLSpanElement>(shown)
  if (!presence) return null
  return (
    <span
      ref={ref}
      aria-hidden
      data-qv="unread-dot"
      data-presence={presence}
      className={cn(
        'block size-1.5 flex-none rounded-full bg-brand transition-[width,opacity,scale,margin] duration-120 ease-out motion-reduce:transition-none',
        'data-[presence=leaving]:mx-0 data-[presence=leaving]:w-0 data-[presence=leaving]:scale-0 data-[presence=leaving]:opacity-0',
        className,
      )}
    />
  )
}
