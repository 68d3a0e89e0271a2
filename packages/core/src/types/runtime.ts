/** One agent program on one machine, or a hosted one. */
export interface AgentRuntime {
  id: string
  workspace_id?: string
  /** The daemon, and so the machine, that registered it. Null for a hosted runtime. */
  daemon_id?: string | null
  name: string
  /** The name a person gave the machine. All its runtimes carry the same one. */
  custom_name?: string | null
  provider: string
  runtime_mode: 'local' | 'cloud'
  status: 'online' | 'offline'
  owner_id?: string | null
  visibility?: 'private' | 'public'
  /** The members with whom a private runtime is shared. */
  shared_with?: string[]
  /** Set when it runs a custom profile. */
  profile_id?: string | null
  max_concurrent_tasks?: number | null
  /** The head of the command line that starts the agent program. */
  launch_header?: string
  device_info?: string | null
  metadata?: Record<string, unknown>
  last_seen_at?: string | null
  created_at?: string
  updated_at?: string
}
