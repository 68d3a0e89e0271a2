export interface AgentStarter {
  label: string
  prompt: string
}

export interface Agent {
  id: string
  workspace_id: string
  name: string
  description?: string
  avatar_url?: string | null
  runtime_id?: string | null
  runtime_availability?: string
  runtime_config?: Record<string, unknown> | null
  model?: string | null
  thinking_level?: string | null
  instructions?: string
  visibility?: string
  permission_mode?: string
  invocation_targets?: { type: string; id: string }[]
  owner_id?: string | null
  conversation_starters?: AgentStarter[]
  max_concurrent_tasks?: number
  status?: string
  skills?: { id: string; name: string; [field: string]: unknown }[]
  archived_at?: string | null
  created_at?: string
  updated_at?: string
}

export interface SquadMemberPreview {
  member_type: 'member' | 'agent'
  member_id: string
}

export interface Squad {
  id: string
  workspace_id: string
  name: string
  description?: string
  avatar_url?: string | null
  leader_id: string
  member_count?: number
  member_preview?: SquadMemberPreview[]
  archived_at?: string | null
  created_at?: string
}
