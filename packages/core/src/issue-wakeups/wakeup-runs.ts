import type { AgentTask, AgentTaskStatus } from '../types/task.ts'
import type { IssueWakeup } from '../types/wakeup.ts'

const activeStatuses: ReadonlySet<unknown> = new Set<AgentTaskStatus>([
  'queued',
  'deferred',
  'dispatched',
  'running',
  'waiting_local_directory',
])

export const isActiveWakeupRun = (status: AgentTaskStatus | null | undefined): boolean => activeStatuses.has(status)

/** The active run of a wakeup rule, else its last run. */
export const wakeupRun = (
  { id, last_task_id }: Pick<IssueWakeup, 'id' | 'last_task_id'>,
  tasks: readonly AgentTask[],
): AgentTask | undefined =>
  tasks.find((task) => task.wakeup_id === id && isActiveWakeupRun(task.status)) ??
  tasks.find((task) => task.id === last_task_id)

/** Whether a rule is enabled or has an active run. */
export const isCurrentWakeup = (
  { enabled, last_task_status }: Pick<IssueWakeup, 'enabled' | 'last_task_status'>,
  task?: Pick<AgentTask, 'status'>,
): boolean => enabled || isActiveWakeupRun(task ? task.status : last_task_status)
