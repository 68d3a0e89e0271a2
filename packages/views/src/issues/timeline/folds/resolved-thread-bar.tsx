import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { CircleCheck } from 'lucide-react'
import { ThreadLine } from './thread-line.tsx'
import { useAuthorsLabel } from './use-authors-label.ts'

interface ResolvedThreadBarProps {
  /** The thread's first comment, which is resolved. */
  entry: TimelineEntry
  replies: readonly TimelineEntry[]
  onExpand: () => void
}

export function ResolvedThreadBar({ entry, replies, onExpand }: ResolvedThreadBarProps) {
  const { t } = useT('issues')
  const authors = useAuthorsLabel([entry, ...replies])
  const count = 1 + replies.filter((reply) => !isDeletedComment(reply)).length
  return (
    <ThreadLine
      entry={entry}
      replies={replies}
      lead={<CircleCheck size={16} className="text-success" />}
      label={t(($) => $.comment.resolve.bar, { count, authors })}
      onExpand={onExpand}
    />
  )
}
