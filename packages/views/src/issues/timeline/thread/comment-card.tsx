import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { orderVisibleThreadRows } from '@quorvel/core/issues/timeline/reading-order.ts'
import {
  useCollapsedThreads,
  useCommentCollapseStore,
  useExpandedResolvedThreads,
  useResolvedExpandStore,
} from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import { deriveThreadResolution } from '@quorvel/core/issues/timeline/thread-resolution.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ChevronsDownUp } from 'lucide-react'
import { useCallback, useMemo, useRef } from 'react'
import { revealInRow } from '../../../layout/collection-list/reveal-in-row.ts'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import type { ReplyInputHandle } from '../composer/reply-input.tsx'
import { CommentsFoldBar } from '../folds/comments-fold-bar.tsx'
import { ThreadLine } from '../folds/thread-line.tsx'
import { useTimelineHost } from '../timeline-host.ts'
import { CommentMessage } from './comment-message.tsx'
import { ThreadReply } from './thread-reply.tsx'
import { ThreadRow } from './thread-row.tsx'
import { messageLine, threadCard } from './thread-styles.ts'
import { useThreadAnnotations } from './use-thread-annotations.ts'

interface CommentCardProps {
  /** The comment that heads the thread. */
  entry: TimelineEntry
  /** All below it. */
  replies: readonly TimelineEntry[]
  runs: readonly CommentRun[]
}

/** Rows of a thread that are drawn before anybody knows how far down it reaches. */
const FIRST_ROWS = 12

/** A thread: its first comment, the answers with the agents at work on them, and the place to write the next one. */
export function CommentCard({ entry, replies, runs }: CommentCardProps) {
  const { t } = useT('issues')
  const { issueId, userId } = useTimelineHost()
  const isCollapsed = useCollapsedThreads(issueId).has(entry.id)
  const isExpanded = useExpandedResolvedThreads(issueId).has(entry.id)
  const replyInput = useRef<ReplyInputHandle>(null)

  const resolution = deriveThreadResolution(entry, replies)
  const resolutionId = resolution.kind === 'reply' ? resolution.resolutionId : undefined
  const foldedTo = isExpanded ? undefined : resolutionId
  const rows = useMemo(() => orderVisibleThreadRows(entry, replies, runs, foldedTo), [entry, replies, runs, foldedTo])
  const answered = useMemo(() => new Set(replies.map(({ parent_id }) => parent_id)), [replies])
  const visible = replies.filter((reply) => !isDeletedComment(reply))

  const isDeleted = isDeletedComment(entry)
  const fold = () => useCommentCollapseStore.getState().toggle(issueId, entry.id)
  const toggleResolved = () => useResolvedExpandStore.getState().toggle(issueId, entry.id)
  const hasFold = foldedTo !== undefined
  const reply = useCallback(() => {
    if (hasFold) useResolvedExpandStore.getState().toggle(issueId, entry.id)
    replyInput.current?.focus()
  }, [hasFold, issueId, entry.id])
  const onReply = userId ? reply : undefined
  const { annotations, threadRef } = useThreadAnnotations({
    entry,
    replies,
    enabled: userId !== undefined && !isCollapsed,
    onOpen: () => {
      if (hasFold) toggleResolved()
    },
  })

  if (isCollapsed)
    return (
      <ThreadLine
        entry={entry}
        replies={replies}
        lead={<AuthorAvatar entry={entry} />}
        label={t(($) => $.comment.expand_thread)}
        onExpand={fold}
        className="bg-surface"
      />
    )

  const isSettled = resolution.kind !== 'none' && isExpanded
  const foldLabel = isSettled ? t(($) => $.comment.resolve.collapse_action) : t(($) => $.comment.collapse_thread)
  const foldButton = (visible.length > 0 || isSettled) && (
    <DeferredTooltip
      content={foldLabel}
      trigger={
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={foldLabel}
          className={revealInRow}
          onClick={isSettled ? toggleResolved : fold}
        >
          <ChevronsDownUp />
        </Button>
      }
    />
  )
  const folded = hasFold ? visible.filter(({ id }) => id !== foldedTo) : []
  return (
    <article ref={threadRef} className={threadCard} {...annotations.captureProps}>
      <div>
        <div className={`${messageLine} before:top-[30px]`}>
          {isDeleted ? (
            <p className="flex h-6 items-center pl-9 text-label font-normal text-muted-foreground">
              {t(($) => $.comment.deleted_placeholder)}
            </p>
          ) : (
            <CommentMessage
              entry={entry}
              isResolution={resolution.kind === 'root'}
              hasReplies={answered.has(entry.id)}
              onReply={onReply}
              actions={foldButton}
            />
          )}
        </div>
        {folded.length > 0 && (
          <div className="pt-2">
            <CommentsFoldBar replies={folded} onExpand={toggleResolved} />
          </div>
        )}
        {rows.map((row, at) => (
          <ThreadRow
            key={row.reply?.id ?? row.run?.task.id}
            reply={row.reply}
            run={row.run}
            replyTo={row.run ? row.replyTo : undefined}
            isResolution={row.reply !== undefined && row.reply.id === resolutionId}
            hasReplies={row.reply !== undefined && answered.has(row.reply.id)}
            startsNear={at < FIRST_ROWS}
            onReply={onReply}
          />
        ))}
      </div>
      {annotations.popup}
      {userId && (
        <ThreadReply
          handleRef={replyInput}
          userId={userId}
          entry={entry}
          replies={replies}
          runs={runs}
          annotations={annotations}
        />
      )}
    </article>
  )
}

const AuthorAvatar = ({
  entry: { actor_type, actor_id, actor_name, actor_avatar_url: avatarUrl },
}: {
  entry: TimelineEntry
}) => (
  <ActorAvatar
    actorType={actor_type}
    actorId={actor_id}
    {...(actor_name && { name: actor_name })}
    {...(avatarUrl !== undefined && { avatarUrl })}
    size="md"
    profileLink={false}
  />
)
