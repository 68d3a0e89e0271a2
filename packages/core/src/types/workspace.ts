export interface Workspace {
  id: string
  /** The workspace's segment in addresses. */
  slug: string
  name: string
  issue_prefix: string
  settings?: Record<string, unknown>
  repos?: { url: string; [field: string]: unknown }[]
  avatar_url?: string | null
  pinned_at?: string | null
  created_at?: string
}

export type MemberRole = 'owner' | 'admin' | 'member' | 'guest'

export interface Member {
  id: string
  user_id: string
  name: string
  email: string
  avatar_url?: string | null
  role: MemberRole
  project_ids?: string[]
  created_at?: string
}

export interface Invitation {
  id: string
  workspace_id: string
  workspace_name?: string
  email?: string
  role: MemberRole
  status?: string
  invited_by_name?: string
  created_at?: string
  expires_at?: string | null
}
