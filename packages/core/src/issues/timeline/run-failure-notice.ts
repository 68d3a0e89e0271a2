import type { TimelineEntry } from '../../types/comment.ts'
import type { AgentTask } from '../../types/task.ts'

/** The server posts failure notices in the agent's name, but with the type "system". */
const isAgentNotice = ({ actor_type, comment_type }: TimelineEntry) =>
  actor_type === 'agent' && comment_type === 'system'

/** Whether a comment only reports that its run failed. The run's own row is shown instead. */
export const isRunFailureNotice = (comment: TimelineEntry, task: AgentTask): boolean =>
  isAgentNotice(comment) && comment.source_task_id === task.id && task.status === 'failed'

/** Whether a comment reports a failed run that can be retried. */
export const retryableAgentFailureComment = (comment: TimelineEntry): boolean =>
  isAgentNotice(comment) && Boolean(comment.source_task_id)
