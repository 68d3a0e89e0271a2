import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { descriptionPreview } from '../../chips/description-preview.ts'

interface ThreadLineProps {
  /** The first comment of the thread, whose text is previewed. */
  entry: TimelineEntry
  replies: readonly TimelineEntry[]
  /** An avatar or icon at the start. */
  lead: ReactNode
  /** The accessible name of the line. */
  label: string
  onExpand: () => void
  className?: string
}

/** A folded thread in one line: author, preview and number of replies. A click unfolds it. */
export function ThreadLine({ entry, replies, lead, label, onExpand, className }: ThreadLineProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const count = replies.filter((reply) => !isDeletedComment(reply)).length
  return (
    <button
      type="button"
      aria-expanded={false}
      aria-label={label}
      title={label}
      onClick={onExpand}
      className={cn(
        'flex h-9 w-full items-center gap-3 rounded-card border border-surface-border px-[15px]',
        'text-left text-label font-normal text-muted-foreground hover:bg-surface-hover',
        className,
      )}
    >
      <span className="grid w-6 flex-none place-items-center">{lead}</span>
      <span className="min-w-0 flex-1 truncate">
        <span className="font-medium text-foreground">
          {entry.actor_name ?? getActorName(entry.actor_type, entry.actor_id)}
        </span>
        {' · '}
        {isDeletedComment(entry) ? t(($) => $.comment.deleted_placeholder) : descriptionPreview(entry.content ?? '')}
      </span>
      {count > 0 && (
        <span className="flex-none text-caption text-faint-foreground">
          {t(($) => $.comment.reply_count, { count })}
        </span>
      )}
      <ChevronRight size={14} className="flex-none text-faint-foreground" />
    </button>
  )
}
