import type { ActorType } from './actor.ts'

export type AgentTaskStatus =
  | 'queued'
  | 'dispatched'
  | 'running'
  | 'deferred'
  | 'waiting_local_directory'
  | 'completed'
  | 'failed'
  | 'cancelled'

/** What one model used in one run. */
export interface TaskUsage {
  provider?: string
  model?: string
  input_tokens?: number
  output_tokens?: number
  cache_read_tokens?: number
  cache_write_tokens?: number
  /** The server's own cost, in units of 10^-10 dollar. */
  cost_usd_ticks?: number
  /** The tokens that `cost_usd_ticks` leaves out. */
  uncosted_input_tokens?: number
  uncosted_output_tokens?: number
  uncosted_cache_read_tokens?: number
  uncosted_cache_write_tokens?: number
  /** What the provider charged in credits, in millionths. */
  credits_micros?: number
}

/** On whose behalf a run acts. */
export interface TaskAttribution {
  source?: string
  /** False when the person was guessed. */
  precise?: boolean
  initiator?: { name?: string; avatar_url?: string | null }
}

/** One agent run. */
export interface AgentTask {
  id: string
  agent_id: string
  runtime_id?: string | null
  /** Empty for a run without an issue, such as one of a chat. */
  issue_id: string
  issue_identifier?: string
  issue_title?: string
  chat_session_id?: string | null
  autopilot_run_id?: string
  wakeup_id?: string
  doc_id?: string
  doc_thread_id?: string
  /** Set on every run of a squad's chain, the leader's and the members'. */
  squad_id?: string
  is_leader_task?: boolean
  parent_task_id?: string
  attempt?: number
  kind?: string
  status: AgentTaskStatus
  priority?: number
  source?: string
  wait_reason?: string | null
  result?: unknown
  failure_reason?: string | null
  error?: string | null
  cancelled_by?: { type?: ActorType; id?: string; name?: string }
  /** The comment that started it was changed or deleted before it ran. */
  cancelled_by_comment_change?: boolean

  trigger_summary?: string
  trigger_comment_id?: string
  /** Later comments that joined it while it waited. */
  coalesced_comment_ids?: string[]
  /** The comments it was really given. */
  delivered_comment_ids?: string[]
  /** The comments that steered it while it ran. */
  supplement_comment_ids?: string[]
  supplement_capability?: string
  can_supplement?: boolean
  /** Whether the person may stop it. Only runs of documents say so. */
  can_cancel?: boolean

  work_dir?: string
  relative_work_dir?: string
  durable_work_dir?: string
  relative_durable_work_dir?: string
  branch_name?: string

  attribution?: TaskAttribution
  usage?: TaskUsage[]

  created_at: string
  dispatched_at?: string | null
  started_at?: string | null
  completed_at?: string | null
  transcript_purged_at?: string | null
  transcript_purged_by?: string
}

/** One line of a run's transcript. */
export interface TaskMessage {
  task_id: string
  /** Its place in the run's stream: lines are ordered and merged by it alone. */
  seq: number
  type: 'text' | 'thinking' | 'tool_use' | 'tool_result' | 'error'
  tool?: string
  /** Ties a result to its call. */
  call_id?: string
  content?: string
  input?: Record<string, unknown>
  output?: string
  output_truncated?: boolean
  /** The agent keeps its tool details to itself. */
  details_hidden?: boolean
  created_at?: string
}

/** An agent that has running work. */
export interface WorkingAgent {
  id: string
  running_task_count: number
}
