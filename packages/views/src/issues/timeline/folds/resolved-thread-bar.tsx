import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { CircleCheck } from 'lucide-react'
import { ThreadLine } from './thread-line.tsx'
import { useAuthorsLabel } from './use-authors-label.ts'

interface ResolvedThreadBarProps {
  /** The comment that heads the thread, and that settled it. */
  entry: TimelineEntry
  replies: readonly TimelineEntry[]
  onExpand: () => void
}

/** A settled thread in one line. */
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
