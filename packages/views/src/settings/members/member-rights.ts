import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import type { Member, MemberRole } from '@quorvel/core/types/workspace.ts'

/** The order in which roles are listed everywhere. */
export const ROLES = ['owner', 'admin', 'member', 'guest'] as const satisfies MemberRole[]

export interface MemberRights {
  /** Whether the user may change the member's role and, for a guest, the visible projects. */
  change: boolean
  resetPassword: boolean
  remove: boolean
}

/** Returns what the viewer may do with a member. Users can't manage themselves, and only owners can manage owners. */
export function memberRights(viewer: Member | undefined, member: Member): MemberRights {
  const manages = viewer !== undefined && isAdminRole(viewer.role) && viewer.user_id !== member.user_id
  const change = manages && (member.role !== 'owner' || viewer.role === 'owner')
  return { change, resetPassword: manages && member.role === 'member', remove: change }
}

/** Returns the roles that a member can be changed to. A guest can't become an owner directly. */
export const offeredRoles = (viewer: Member, member: Member, areGuestsEnabled: boolean): MemberRole[] =>
  ROLES.filter((role) => {
    if (role === 'owner') return viewer.role === 'owner' && member.role !== 'guest'
    return role !== 'guest' || areGuestsEnabled || member.role === 'guest'
  })
