export interface Workspace {
  id: string
  /** The workspace's segment in addresses. */
  slug: string
  name: string
  description?: string | null
  /** What agents are told about the workspace. */
  context?: string | null
  issue_prefix: string
  settings?: Record<string, unknown>
  repos?: { url: string; [field: string]: unknown }[]
  avatar_url?: string | null
  pinned_at?: string | null
  created_at?: string
}

export type MemberRole = 'owner' | 'admin' | 'member' | 'guest'

export interface Member {
  /** The membership, which every member call takes. */
  id: string
  /** The person, whom all other records name. */
  user_id: string
  name: string
  email: string
  avatar_url?: string | null
  role: MemberRole
  /** The projects that a guest may see. */
  project_ids?: string[]
  created_at?: string
}

export interface Invitation {
  id: string
  workspace_id: string
  workspace_name?: string
  invitee_email?: string
  inviter_name?: string
  inviter_email?: string
  role: MemberRole
  status?: string
  created_at?: string
  expires_at?: string | null
}

/** A link through which anyone who has it joins. */
export interface ShareLink {
  id: string
  code: string
  role: MemberRole
  use_count: number
  /** Unlimited when absent. */
  max_uses?: number | null
  /** Never ends when absent. */
  expires_at?: string | null
}

export type PinnedItemType = 'issue' | 'project' | 'view'

/** An entry that the user keeps in the sidebar. */
export interface Pin {
  id: string
  item_type: PinnedItemType
  item_id: string
  /** Counted from 1. */
  position: number
}
