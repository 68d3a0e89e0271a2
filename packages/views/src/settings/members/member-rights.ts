import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import type { Member, MemberRole } from '@quorvel/core/types/workspace.ts'

/** In this order everywhere. */
export const ROLES = ['owner', 'admin', 'member', 'guest'] as const satisfies MemberRole[]

export interface MemberRights {
  /** The role, and a guest's projects. */
  change: boolean
  resetPassword: boolean
  remove: boolean
}

/** What somebody may do with a member of the workspace. Nobody manages themselves, and only owners manage owners. */
export function memberRights(viewer: Member | undefined, member: Member): MemberRights {
  const manages = viewer !== undefined && isAdminRole(viewer.role) && viewer.user_id !== member.user_id
  const change = manages && (member.role !== 'owner' || viewer.role === 'owner')
  return { change, resetPassword: manages && member.role === 'member', remove: change }
}

/** The roles that the menu of a member offers. A guest is made a member first, and an owner after that. */
export const offeredRoles = (viewer: Member, member: Member, areGuestsEnabled: boolean): MemberRole[] =>
  ROLES.filter((role) => {
    if (role === 'owner') return viewer.role === 'owner' && member.role !== 'guest'
    return role !== 'guest' || areGuestsEnabled || member.role === 'guest'
  })
