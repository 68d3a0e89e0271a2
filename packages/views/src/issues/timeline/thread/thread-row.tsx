import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { memo } from 'react'
import { InlineCommentRun } from '../runs/inline-comment-run.tsx'
import { estimateComment } from '../rows/estimate-height.ts'
import { VirtualRow } from '../rows/virtual-row.tsx'
import { useTimelineHost } from '../timeline-host.ts'
import { CommentMessage } from './comment-message.tsx'
import { ReplyToQuote } from './reply-to-quote.tsx'
import { messageLine } from './thread-styles.ts'

interface ThreadRowProps {
  reply: TimelineEntry | undefined
  run: CommentRun | undefined
  replyTo: TimelineEntry | undefined
  isResolution: boolean
  hasReplies: boolean
  /** The row's place in its thread: the first ones are drawn with it. */
  startsNear: boolean
  onReply: (() => void) | undefined
}

/** A reply, or an agent at work on one. A change elsewhere in the thread draws none of the others again. */
export const ThreadRow = memo(function ThreadRow(props: ThreadRowProps) {
  const { run, replyTo, isResolution, hasReplies, startsNear, onReply } = props
  const { scroller } = useTimelineHost()
  const reply = props.reply && !isDeletedComment(props.reply) ? props.reply : undefined
  if (!reply && !run) return null
  return (
    <VirtualRow
      id={`comment-${reply?.id ?? run?.task.id}`}
      scroller={scroller}
      estimate={16 + (reply ? estimateComment(reply) : 24)}
      startsNear={startsNear}
      className={`${messageLine} pt-4 before:top-[46px]`}
    >
      {() =>
        reply ? (
          <CommentMessage
            entry={reply}
            isResolution={isResolution}
            hasReplies={hasReplies}
            onReply={onReply}
            above={replyTo && <ReplyToQuote entry={replyTo} />}
          />
        ) : (
          <InlineCommentRun run={run!} replyTo={replyTo && <ReplyToQuote entry={replyTo} />} />
        )
      }
    </VirtualRow>
  )
})
