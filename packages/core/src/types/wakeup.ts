import type { AgentTask, AgentTaskStatus } from './task.ts'

export type WakeupPauseReason = 'rate' | 'max_fires' | 'loop'

/** A rule that starts an agent on an issue with an instruction. */
export interface IssueWakeup {
  id: string
  issue_id: string
  agent_id?: string
  agent_name: string
  /**
   * When the rule starts the agent: at a single time, at a fixed interval, by a cron schedule, or on events of the
   * issue.
   */
  kind: 'at' | 'every' | 'cron' | 'event'
  mode: 'once' | 'continuous'
  instruction?: string
  revision?: number
  enabled: boolean
  next_fire_at?: string | null
  interval_seconds?: number | null
  cron_expression?: string | null
  timezone?: string | null
  event_types: string[]
  condition?: WakeupCondition | null
  filter_actor_type?: 'member' | 'agent' | null
  filter_actor_id?: string | null
  filter_actor_name?: string | null
  filter_agent_id?: string | null
  filter_agent_name?: string | null
  filter_task_id?: string | null
  expires_at?: string | null
  /** The deadline as a duration in seconds. Only set if the person entered a duration instead of a date. */
  expiry_seconds?: number | null
  on_timeout?: 'wake' | 'end' | null
  timed_out_at?: string | null
  max_fires?: number | null
  fire_count?: number
  paused_reason?: WakeupPauseReason | null
  disabled_at?: string | null
  last_task_id?: string | null
  last_task_status?: AgentTaskStatus | null
  last_error?: string | null
  created_by_name?: string | null
  created_by_agent?: boolean
  source_agent_name?: string | null
}

/** A condition that the server evaluates for rules of kind "event". Newer servers may send other types. */
export type WakeupCondition =
  | { type: 'issue_field'; field: 'status'; value: string }
  | { type: 'issue_field'; field: 'assignee'; assignee_type: 'member' | 'agent' | 'squad'; assignee_id: string }
  | { type: 'issue_field'; field: 'label'; label_id: string }
  | { type: 'issue_field'; field: 'property'; property_id: string; value: string | number | boolean }
  /** True when all sub-issues of the stage are finished. Without a stage, all sub-issues of the issue count. */
  | { type: 'children_done'; stage?: number }
  | { type: 'pull_request'; event: 'checks_finished' | 'merged' | 'conflicts' }
  /** The server adds `identifier` to responses. Requests don't need it. */
  | {
      type: 'other_issue'
      issue_id: string
      state: 'done' | 'ended' | 'in_review' | 'blocked'
      identifier?: string | undefined
    }

export interface WorkspaceWakeup extends IssueWakeup {
  issue_identifier: string
  issue_title: string
  source: 'member' | 'agent' | 'system'
  source_agent_id?: string | null
  issue_closed?: boolean
  can_manage?: boolean
  runs_7d?: number
  active_runs?: number
  /** The current run, or else the last one. */
  task?: AgentTask | null
}

export interface WorkspaceWakeupPage {
  items: WorkspaceWakeup[]
  total: number
  /** The number of rows by scope, including "all" and "paused". */
  counts: Record<string, number>
  agents: { id: string; name: string }[]
}

/** One run of a rule. */
export interface WakeupRun {
  id: string
  created_at: string
  status?: string | null
  commented?: boolean
  checkin_note?: string | null
}

/** A built-in rule with its setting for one issue. */
export interface SystemWakeup {
  rule: string
  enabled: boolean
  staged?: boolean
  stage?: number | null
  paused_reason?: WakeupPauseReason | null
  blocked?: 'backlog' | 'no_assignee' | null
  /** Whom the rule starts or notifies. Null means the issue's assignee. */
  target?: { type: 'member' | 'agent'; name: string } | null
  instruction: string
  default_instruction: string
  total: number
  remaining: number
  waiting: string[]
  workspace_default?: boolean
}

/** The workspace's default for a built-in rule. Issues can have their own setting. */
export interface WorkspaceSystemWakeup {
  rule: string
  enabled: boolean
  instruction: string
  builtin_instruction: string
  /** The number of issues that have their own setting instead of this default. */
  customized: number
}

/** An upcoming wakeup of any issue in the workspace. */
export interface WakeupSummary extends IssueWakeup {
  /** The number of active rules for the issue. The response may not contain all of them. */
  active_count: number
}
