import type { SourceContextPreview } from '@quorvel/core/api/endpoints/comments.ts'
import { byCodeUnits } from '@quorvel/core/lib/by-code-units.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { ReadonlyContent } from '../../../rich-content/readonly-content.tsx'

export type CapturedComment = SourceContextPreview['comment_thread'][number]

/** How a comment differs from its captured version. */
export type CommentChange = 'added' | 'changed' | 'deleted'

export interface SourceContextCommentListProps {
  /** The comments as they were when the issue was created. */
  comments: readonly CapturedComment[]
  /** The comment that the issue was created from. */
  anchorCommentId?: string
  /** Returns the name to show for the author. If it returns undefined, the captured name is shown. */
  getAuthorLabel?: (comment: CapturedComment) => string | undefined
  changedCommentIds?: ReadonlySet<string>
  /** Comments that were written after the issue had been created. */
  addedComments?: readonly CapturedComment[]
  removedCommentIds?: ReadonlySet<string>
  className?: string
}

interface SourceContextContentProps extends SourceContextCommentListProps {
  sourceIssue: SourceContextPreview['source_issue']
  issueTitleSuffix?: string
}

/** The issue and the discussion that another issue was created from. */
export function SourceContextContent({
  sourceIssue: { identifier, title, description },
  issueTitleSuffix = '',
  className,
  ...thread
}: SourceContextContentProps) {
  return (
    <div data-slot="source-context-content" className={cn('flex flex-col gap-6', className)}>
      <section className="flex flex-col gap-2">
        <h3 className="text-label wrap-anywhere">
          {identifier} · {title}
          {issueTitleSuffix}
        </h3>
        {description && <ReadonlyContent content={description} />}
      </section>
      <SourceContextCommentList {...thread} />
    </div>
  )
}

/** Captured and later comments in the order in which they were written. */
function listSourceComments({
  comments,
  addedComments = [],
  changedCommentIds,
  removedCommentIds,
}: Pick<SourceContextCommentListProps, 'comments' | 'addedComments' | 'changedCommentIds' | 'removedCommentIds'>): {
  comment: CapturedComment
  change: CommentChange | undefined
}[] {
  const captured = new Set(comments.map(({ id }) => id))
  const added = addedComments.filter(({ id }) => !captured.has(id))
  const changeOf = ({ id }: CapturedComment): CommentChange | undefined => {
    if (removedCommentIds?.has(id)) return 'deleted'
    if (!captured.has(id)) return 'added'
    return changedCommentIds?.has(id) ? 'changed' : undefined
  }
  return [...comments, ...added]
    .toSorted((a, b) => byCodeUnits(a.created_at, b.created_at) || byCodeUnits(a.id, b.id))
    .map((comment) => ({ comment, change: changeOf(comment) }))
}

const tints: Record<CommentChange, string> = {
  added: 'bg-success-wash',
  changed: 'bg-warning-wash',
  deleted: 'bg-destructive-wash',
}

export function SourceContextCommentList({
  anchorCommentId,
  getAuthorLabel,
  className,
  ...lists
}: SourceContextCommentListProps) {
  const { t } = useT('issues')
  const changes: Record<CommentChange, string> = {
    added: t(($) => $.source_context.comment_change_added),
    changed: t(($) => $.source_context.comment_change_changed),
    deleted: t(($) => $.source_context.comment_change_deleted),
  }
  return (
    <ol aria-label={t(($) => $.source_context.thread_history)} className={cn('flex flex-col gap-3', className)}>
      {listSourceComments(lists).map(({ comment, change }) => (
        <li
          key={comment.id}
          data-source-context-change-kind={change}
          className={cn('border-l-2 border-border py-1 pl-3 hover:border-input', change && tints[change])}
        >
          {change && <span className="sr-only">{changes[change]}</span>}
          <div className="flex min-w-0 items-center gap-2 pb-1">
            <span className="truncate text-label">
              {(change !== 'added' && getAuthorLabel?.(comment)) || comment.author?.name}
            </span>
            {comment.id === anchorCommentId && (
              <span className="flex-none rounded-xs bg-muted px-1.5 text-micro text-muted-foreground">
                {t(($) => $.source_context.source_comment)}
              </span>
            )}
          </div>
          {comment.deleted ? (
            <p className="text-body text-muted-foreground italic">{t(($) => $.comment.deleted_placeholder)}</p>
          ) : (
            <ReadonlyContent content={comment.content} />
          )}
        </li>
      ))}
    </ol>
  )
}
