export interface AgentRuntime {
  id: string
  workspace_id?: string
  daemon_id?: string | null
  name: string
  provider: string
  runtime_mode: 'local' | 'cloud'
  status: 'online' | 'offline'
  owner_id?: string | null
  visibility?: string
  max_concurrent_tasks?: number | null
  device_info?: string | null
  metadata?: Record<string, unknown>
  last_seen_at?: string | null
  created_at?: string
}
