import type { AgentTaskStatus } from '@quorvel/core/types/task.ts'

/** Running or queued. Deferred tasks don't count as runs yet. */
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
