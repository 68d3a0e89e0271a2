import type { AgentTaskStatus } from '@quorvel/core/types/task.ts'

/** Under way, or waiting for its turn. A deferred task is no run yet. */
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
