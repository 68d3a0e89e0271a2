import type { User } from '@quorvel/core/types/user.ts'
import type { Member, MemberRole, Workspace } from '@quorvel/core/types/workspace.ts'
import type { Call } from './call.ts'
import { records, type Stored } from './records.ts'
import type { Store } from './store.ts'

export const users = records<User & Stored & { password_hash?: string }>('user', 'account')
export const workspaces = records<Workspace & Stored>('workspace')

/** A user's membership in a workspace. Its owner is the user, whose account has the name and picture. */
export interface Membership extends Stored {
  workspace_id: string
  owner_id: string
  role: MemberRole
  pinned_at?: string
}
export const memberships = records<Membership>('member')

export function membershipOf(store: Store, workspaceId: string, userId: string): Membership | undefined {
  return memberships.list(store, { workspaceId, ownerId: userId })[0]
}

/** The projects that have the user as a member. Guests see only these, and others see them although they are private. */
export const projectsOf = (store: Store, workspaceId: string, userId: string): string[] =>
  store.db
    .all<{ id: string }>(
      `SELECT p.id FROM links l JOIN records p ON p.id = from_id
       WHERE l.kind = 'project_member' AND to_id = ? AND workspace_id = ? ORDER BY l.created_at, p.id`,
      [userId, workspaceId],
    )
    .map(({ id }) => id)

export function showMember(store: Store, membership: Membership): Member {
  const user = users.find(store, membership.owner_id)
  return {
    id: membership.id,
    user_id: membership.owner_id,
    name: user?.name ?? '',
    email: user?.email ?? '',
    avatar_url: user?.avatar_url ?? null,
    role: membership.role,
    ...(membership.role === 'guest' && {
      project_ids: projectsOf(store, membership.workspace_id, membership.owner_id),
    }),
    created_at: membership.created_at,
  }
}

/** Which projects a user can see. Everybody except guests sees issues without a project. */
export interface Sight {
  hidden: ReadonlySet<string>
  /** Set for guests, who see only these projects. */
  only?: ReadonlySet<string>
}

export const canSee = (sight: Sight, projectId: string | null | undefined): boolean =>
  sight.only ? projectId != null && sight.only.has(projectId) : projectId == null || !sight.hidden.has(projectId)

export function sightOf(store: Store, workspaceId: string, userId: string, role: MemberRole): Sight {
  if (role === 'guest') return { hidden: new Set(), only: new Set(projectsOf(store, workspaceId, userId)) }
  const hidden = store.db.all<{ id: string }>(
    `SELECT id FROM records p WHERE kind = 'project' AND workspace_id = ? AND document ->> 'visibility' = 'private'
     AND NOT EXISTS (SELECT 1 FROM links WHERE kind = 'project_member' AND from_id = p.id AND to_id = ?)`,
    [workspaceId, userId],
  )
  return { hidden: new Set(hidden.map(({ id }) => id)) }
}

export const sightOfCall = (call: Call): Sight => sightOf(call.store, call.workspace.id, call.userId, call.role)
