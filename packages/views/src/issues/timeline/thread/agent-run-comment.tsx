import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { isRunFailureNotice } from '@quorvel/core/issues/timeline/run-failure-notice.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { use, type ReactNode } from 'react'
import { InlineCommentRun } from '../runs/inline-comment-run.tsx'
import { useRunCommentMotion } from '../runs/motion/use-run-comment-motion.ts'
import { NewRunIdsContext } from '../runs/motion/new-run-ids-context.ts'
import { threadCard } from './thread-styles.ts'

interface AgentRunCommentProps {
  run: CommentRun
  /** The comment that the run has published. */
  reply: TimelineEntry | undefined
  /** Whether the run is a thread of its own, because it doesn't answer a comment. */
  standalone?: boolean
  /** Whether anybody has answered the reply. */
  isAnswered?: boolean
  replyTo?: ReactNode
  /** Renders the published comment. */
  children: (reply: TimelineEntry) => ReactNode
}

/** Shows a run until it has posted a reply, and then the reply in the same place. */
export function AgentRunComment({
  run,
  reply,
  standalone = false,
  isAnswered = false,
  replyTo,
  children,
}: AgentRunCommentProps) {
  const { task } = run
  const isHidden = !standalone && reply !== undefined && isDeletedComment(reply)
  const isNotice = reply !== undefined && !isHidden && isRunFailureNotice(reply, task) && !(standalone && isAnswered)
  const shown = isHidden || isNotice ? undefined : reply
  const slot = useRunCommentMotion(use(NewRunIdsContext).has(task.id), shown?.id, task.status)
  return (
    <div
      ref={slot}
      data-run-slot-id={task.id}
      data-run-comment-id={shown ? undefined : task.id}
      className={!shown && standalone ? threadCard : undefined}
    >
      {shown ? (
        children(shown)
      ) : (
        <InlineCommentRun run={run} showIdentity replyTo={replyTo} replacesFailureNotice={isNotice} />
      )}
    </div>
  )
}
