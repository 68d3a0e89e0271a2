export interface Workspace {
  id: string
  /** The workspace's segment in URLs. */
  slug: string
  name: string
  description?: string | null
  /** Context about the workspace for agents. */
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
  /** The id of the membership, for requests about members. */
  id: string
  /** The id of the person, used in all other records. */
  user_id: string
  name: string
  email: string
  avatar_url?: string | null
  role: MemberRole
  /** The projects that a guest can access. */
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

/** An invitation link that anybody can use to join. */
export interface ShareLink {
  id: string
  code: string
  role: MemberRole
  use_count: number
  /** How often the link can be used. Absent means unlimited. */
  max_uses?: number | null
  /** When the link expires. Absent means that it never does. */
  expires_at?: string | null
}

export type PinnedItemType = 'issue' | 'project' | 'view'

/** A pinned item in the user's sidebar. */
export interface Pin {
  id: string
  item_type: PinnedItemType
  item_id: string
  /** The item's position in the sidebar, starting at 1. */
  position: number
}
