import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { InlineCommentRun } from './inline-comment-run.tsx'
import { ReplyRunPendingCall } from './reply-run-pending-call.tsx'

/** A run with a reply is reduced to a button in the reply's header, unless it failed or was cancelled afterwards. */
export const showCommentRunInHeader = ({ hasReply, task: { status } }: CommentRun): boolean =>
  hasReply && status !== 'failed' && status !== 'cancelled'

interface PlacedInlineCommentRunProps {
  run: CommentRun
  /** The place within the run's reply: in its header, or below its text. */
  presentation?: 'inline' | 'header'
  replacesFailureNotice?: boolean
}

/** Replies render their run in both places, and it shows in one of them. */
export function PlacedInlineCommentRun({ presentation = 'inline', ...props }: PlacedInlineCommentRunProps) {
  const { run } = props
  const belongsInHeader = showCommentRunInHeader(run)
  if (presentation === 'inline' && belongsInHeader && run.task.status === 'running')
    return <ReplyRunPendingCall task={run.task} />
  if ((presentation === 'header') !== belongsInHeader) return null
  return <InlineCommentRun presentation={presentation} {...props} />
}
