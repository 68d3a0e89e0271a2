import type { TimelineEntry } from '../../types/comment.ts'
import type { AgentTask } from '../../types/task.ts'

/** Agents write "comment"; what the server says in their name has the type "system". */
const isAgentNotice = ({ actor_type, comment_type }: TimelineEntry) =>
  actor_type === 'agent' && comment_type === 'system'

/** Whether a comment only says that its run has failed, which the run's own row says better. */
export const isRunFailureNotice = (comment: TimelineEntry, task: AgentTask): boolean =>
  isAgentNotice(comment) && comment.source_task_id === task.id && task.status === 'failed'

/** Whether a comment reports a failure that the reader can have tried again. */
export const retryableAgentFailureComment = (comment: TimelineEntry): boolean =>
  isAgentNotice(comment) && Boolean(comment.source_task_id)
