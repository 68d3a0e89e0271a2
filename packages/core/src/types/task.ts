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

/** The token usage of one model in one run. */
export interface TaskUsage {
  provider?: string
  model?: string
  input_tokens?: number
  output_tokens?: number
  cache_read_tokens?: number
  cache_write_tokens?: number
  /** The cost computed by the server, in units of 10^-10 dollars. */
  cost_usd_ticks?: number
  /** Tokens that aren't included in `cost_usd_ticks`. */
  uncosted_input_tokens?: number
  uncosted_output_tokens?: number
  uncosted_cache_read_tokens?: number
  uncosted_cache_write_tokens?: number
  /** Credits charged by the provider, in millionths. */
  credits_micros?: number
}

/** The person for whom a run acts. */
export interface TaskAttribution {
  source?: string
  /** False if the server could only guess the person. */
  precise?: boolean
  initiator?: { name?: string; avatar_url?: string | null }
}

/** One run of an agent. */
export interface AgentTask {
  id: string
  agent_id: string
  runtime_id?: string | null
  /** The issue that the agent works on. Empty if the run has another origin, such as a chat. */
  issue_id: string
  issue_identifier?: string
  issue_title?: string
  chat_session_id?: string | null
  autopilot_run_id?: string
  wakeup_id?: string
  doc_id?: string
  doc_thread_id?: string
  /** The squad that caused the run. Set for runs of the squad's leader and of its members. */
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
  /** The run was cancelled because the comment that started it was changed or deleted. */
  cancelled_by_comment_change?: boolean

  trigger_summary?: string
  trigger_comment_id?: string
  /** Comments that were added to the run while it was queued. */
  coalesced_comment_ids?: string[]
  /** Comments that the agent actually received. */
  delivered_comment_ids?: string[]
  /** Comments that were sent to the agent during the run. */
  supplement_comment_ids?: string[]
  supplement_capability?: string
  can_supplement?: boolean
  /** Whether the current user can cancel the run. Only set for runs that belong to a document. */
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
  /** The line's position in the transcript. Lines are sorted and merged by this number only. */
  seq: number
  type: 'text' | 'thinking' | 'tool_use' | 'tool_result' | 'error'
  tool?: string
  /** Links a tool's result to its call. */
  call_id?: string
  content?: string
  input?: Record<string, unknown>
  output?: string
  output_truncated?: boolean
  /** The agent hides the details of its tools. */
  details_hidden?: boolean
  created_at?: string
}

/** An agent with an active run. */
export interface WorkingAgent {
  id: string
  running_task_count: number
}
