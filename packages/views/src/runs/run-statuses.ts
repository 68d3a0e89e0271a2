import type { AgentTaskStatus } from '@quorvel/core/types/task.ts'

/** Statuses of runs that haven't ended. "deferred" is missing, because a deferred task isn't a run yet. */
export const ACTIVE_STATUSES: ReadonlySet<AgentTaskStatus> = new Set<AgentTaskStatus>([
  'queued',
  'dispatched',
  'waiting_local_directory',
  'running',
])
export const TERMINAL_STATUSES: ReadonlySet<AgentTaskStatus> = new Set<AgentTaskStatus>([
  'completed',
  'failed',
  'cancelled',
])
