export type AgentTaskStatus =
  | 'queued'
  | 'dispatched'
  | 'running'
  | 'deferred'
  | 'waiting_local_directory'
  | 'completed'
  | 'failed'
  | 'cancelled'

/** One agent run. */
export interface AgentTask {
  id: string
  agent_id: string
  runtime_id?: string | null
  issue_id: string
  issue_identifier?: string
  issue_title?: string
  chat_session_id?: string | null
  status: AgentTaskStatus
  priority?: number
  source?: string
  wait_reason?: string | null
  failure_reason?: string | null
  error?: string | null
  created_at: string
  dispatched_at?: string | null
  started_at?: string | null
  completed_at?: string | null
}

/** One line of a run's transcript. */
export interface TaskMessage {
  task_id: string
  seq: number
  type: 'text' | 'thinking' | 'tool_use' | 'tool_result' | 'error'
  tool?: string
  content?: string
  input?: Record<string, unknown>
  output?: string
  created_at?: string
}
