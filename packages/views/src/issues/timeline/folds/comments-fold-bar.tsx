import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { ChevronRight } from 'lucide-react'
import { useAuthorsLabel } from './use-authors-label.ts'

interface CommentsFoldBarProps {
  replies: readonly TimelineEntry[]
  onExpand: () => void
}

/** A bar in place of the replies that are collapsed because another reply has resolved the thread. */
export function CommentsFoldBar({ replies, onExpand }: CommentsFoldBarProps) {
  const { t } = useT('issues')
  const authors = useAuthorsLabel(replies)
  return (
    <button
      type="button"
      aria-expanded={false}
      onClick={onExpand}
      className="-mx-2 flex h-7 items-center gap-3 rounded-sm px-2 text-left text-caption text-muted-foreground hover:bg-surface-hover"
    >
      <span className="grid w-6 flex-none place-items-center">
        <ChevronRight size={14} className="text-faint-foreground" />
      </span>
      <span className="truncate">{t(($) => $.comment.resolve.fold, { count: replies.length, authors })}</span>
    </button>
  )
}
