/** An agent program on one machine, or a hosted one. */
export interface AgentRuntime {
  id: string
  workspace_id?: string
  /** The id of the daemon that registered the runtime. It also identifies the machine. Null for a hosted runtime. */
  daemon_id?: string | null
  name: string
  /** A person's name for the machine. All runtimes of the machine have the same one. */
  custom_name?: string | null
  provider: string
  runtime_mode: 'local' | 'cloud'
  status: 'online' | 'offline'
  owner_id?: string | null
  visibility?: 'private' | 'public'
  /** The members with whom a private runtime is shared. */
  shared_with?: string[]
  /** The profile that defines a custom runtime. */
  profile_id?: string | null
  max_concurrent_tasks?: number | null
  /** The start of the command line that runs the agent program. */
  launch_header?: string
  device_info?: string | null
  metadata?: Record<string, unknown>
  last_seen_at?: string | null
  created_at?: string
  updated_at?: string
}
