import { cn } from '@quorvel/core/lib/cn.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { CHAT_COLUMN, CHAT_GUTTER } from './chat-column.ts'

const Lines = ({ widths }: { widths: string[] }) => (
  <div className="flex flex-col gap-2.5">
    {widths.map((width) => (
      <Skeleton key={width} className={cn('h-3.5', width)} />
    ))}
  </div>
)

/** Placeholders for a reply, a question and another reply. */
export const ChatSkeletonBody = () => (
  <div aria-hidden className="flex flex-col gap-6 py-5">
    <Lines widths={['w-3/4', 'w-1/2']} />
    <Skeleton className="ml-auto h-10 w-2/5 rounded-xl rounded-br-xs" />
    <Lines widths={['w-2/3', 'w-5/6', 'w-1/3']} />
  </div>
)

/** Shown instead of the message list while a chat is loading. */
export const ChatMessageSkeleton = () => (
  <div className={cn('min-h-0 flex-1 overflow-hidden', CHAT_GUTTER)}>
    <div className={CHAT_COLUMN}>
      <ChatSkeletonBody />
    </div>
  </div>
)
