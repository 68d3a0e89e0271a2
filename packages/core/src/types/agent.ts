import type { AgentRuntime } from './runtime.ts'

export interface AgentStarter {
  label: string
  prompt: string
}

/** Who can start an agent that isn't private. A workspace target has no id. */
export interface InvocationTarget {
  target_type: 'workspace' | 'member' | 'team'
  target_id?: string
}

export interface AgentSkill {
  id: string
  name: string
  description?: string
  /** False if the skill is disabled for this agent. */
  enabled?: boolean
}

export interface DisabledRuntimeSkill {
  runtime_id: string
  provider: string
  root: string
  key: string
  plugin?: string
}

export interface Agent {
  id: string
  workspace_id: string
  name: string
  description?: string
  avatar_url?: string | null
  runtime_id?: string | null
  runtime_bound?: boolean
  runtime_availability?: string
  runtime_mode?: AgentRuntime['runtime_mode']
  runtime_config?: Record<string, unknown> | null
  model?: string | null
  thinking_level?: string | null
  service_tier?: string | null
  instructions?: string | null
  /** Instructions from the server that precede the agent's own. */
  system_instructions?: string | null
  visibility?: string
  permission_mode?: 'private' | 'public_to'
  invocation_targets?: InvocationTarget[]
  tool_details_visibility?: 'everyone' | 'restricted'
  /** Connected apps that the agent can use. */
  composio_toolkit_allowlist?: string[] | null
  owner_id?: string | null
  conversation_starters?: AgentStarter[]
  /** 1 to 50. */
  max_concurrent_tasks?: number
  status?: string
  skills?: AgentSkill[]
  disabled_runtime_skills?: DisabledRuntimeSkill[]
  custom_args?: string[]
  /** The number of stored environment variables. This record never contains their values. */
  custom_env_key_count?: number
  mcp_config?: Record<string, unknown> | null
  /** The server has removed `mcp_config` for this viewer. */
  mcp_config_redacted?: boolean
  /** The template that the agent was created from, such as "agent_builder". */
  template?: string
  /** A built-in agent can't be archived. */
  is_builtin?: boolean
  archived_at?: string | null
  created_at?: string
  updated_at?: string
}

/** The completed runs of one agent on one day. */
export interface AgentActivityBucket {
  agent_id: string
  bucket_at: string
  task_count: number
  failed_count: number
  completed_count: number
  cancelled_count: number
  duration_ms?: number
  duration_count?: number
}

export interface AgentRunCount {
  agent_id: string
  run_count: number
}

export interface SquadMemberPreview {
  member_type: 'member' | 'agent'
  /** An agent's id, or a person's user id. */
  member_id: string
}

export interface SquadMember extends SquadMemberPreview {
  /** The id of the membership. Some servers only send `member_id`. */
  id?: string
  /** Free text. */
  role?: string
}

/** A team of agents and people, led by an agent. */
export interface Squad {
  id: string
  workspace_id: string
  name: string
  description?: string
  instructions?: string
  avatar_url?: string | null
  leader_id: string
  creator_id?: string
  /** How members hand over work. Defaults to "leader". */
  handoff_mode?: 'leader' | 'direct'
  members?: SquadMember[]
  member_count?: number
  /** The first few members, for lists. */
  member_preview?: SquadMemberPreview[]
  archived_at?: string | null
  created_at?: string
  updated_at?: string
}

export interface SquadMemberStatus {
  member_id: string
  status: string
  /** The issues that the member works on. Only the first one is displayed. */
  active_issues: { issue_id: string; identifier: string; title: string; issue_status: string }[]
  last_active_at?: string | null
}

/** An agent's instructions about its squad. */
export interface SquadBrief {
  member_id: string
  is_leader: boolean
  brief: string
}
