import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { memo } from 'react'
import { estimateComment } from '../rows/estimate-height.ts'
import { VirtualThreadRow } from '../rows/virtual-thread-row.tsx'
import { useTimelineHost } from '../timeline-host.ts'
import { useCommentEditor } from '../timeline-views.ts'
import { AgentRunComment } from './agent-run-comment.tsx'
import { CommentRow } from './comment-row.tsx'
import { ReplyToQuote } from './reply-to-quote.tsx'
import { messageLine } from './thread-styles.ts'

interface ThreadRowProps {
  reply: TimelineEntry | undefined
  run: CommentRun | undefined
  replyTo: TimelineEntry | undefined
  /** Runs that posted the reply and have no row of their own. */
  attachedRuns: readonly CommentRun[] | undefined
  isResolution: boolean
  hasReplies: boolean
  startsNear: boolean
  /** An annotation of the reply is being written, so the row must stay mounted. */
  engaged: boolean
  onReply: (() => void) | undefined
}

/** A reply or an agent run. Memoised, so that a change elsewhere in the thread doesn't rerender it. */
export const ThreadRow = memo(function ThreadRow(props: ThreadRowProps) {
  const { run, replyTo, attachedRuns, isResolution, hasReplies, startsNear, engaged, onReply } = props
  const { scroller } = useTimelineHost()
  // A deleted reply stays while its editor is open.
  const [isEditing] = useCommentEditor(props.reply?.id ?? '')
  const reply = props.reply && (isEditing || !isDeletedComment(props.reply)) ? props.reply : undefined
  if (!reply && !run) return null
  const quote = replyTo && <ReplyToQuote entry={replyTo} />
  return (
    <VirtualThreadRow
      id={`comment-${reply?.id ?? run?.task.id}`}
      taskId={run?.task.id}
      scroller={scroller}
      estimate={reply ? estimateComment(reply.content ?? '') : 40}
      startsNear={startsNear}
      engaged={engaged}
      className={`${messageLine} pt-4 before:top-[46px]`}
    >
      {() =>
        run ? (
          <AgentRunComment run={run} reply={reply} replyTo={quote}>
            {(published) => (
              <CommentRow
                entry={published}
                isResolution={Boolean(published.resolved_at)}
                hasReplies={hasReplies}
                runs={[run]}
                replyTo={quote}
              />
            )}
          </AgentRunComment>
        ) : (
          <div data-qv="comment-reply" data-author-type={reply!.actor_type}>
            <CommentRow
              entry={reply!}
              isResolution={isResolution}
              hasReplies={hasReplies}
              runs={attachedRuns}
              onReply={onReply}
            />
          </div>
        )
      }
    </VirtualThreadRow>
  )
})
