import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { InlineCommentRun } from './inline-comment-run.tsx'
import { ReplyRunPendingCall } from './reply-run-pending-call.tsx'

/** A run whose answer says it all needs no row of its own. One that failed after it had answered does. */
export const showCommentRunInHeader = ({ hasReply, task: { status } }: CommentRun): boolean =>
  hasReply && status !== 'failed' && status !== 'cancelled'

interface PlacedInlineCommentRunProps {
  run: CommentRun
  /** "header": in the header of the run's reply. "inline": below its text. */
  presentation?: 'inline' | 'header'
  replacesFailureNotice?: boolean
}

/** A run beside the reply that it wrote. Replies render it once in each place, and it chooses where to show. */
export function PlacedInlineCommentRun({ presentation = 'inline', ...props }: PlacedInlineCommentRunProps) {
  const { run } = props
  const belongsInHeader = showCommentRunInHeader(run)
  if (presentation === 'inline' && belongsInHeader && run.task.status === 'running')
    return <ReplyRunPendingCall task={run.task} />
  if ((presentation === 'header') !== belongsInHeader) return null
  return <InlineCommentRun presentation={presentation} {...props} />
}
