import { canAssignAgentToIssue } from '@quorvel/core/agents/permissions.ts'
import type { MemberRole } from '@quorvel/core/types/workspace.ts'

const roles: readonly unknown[] = ['owner', 'admin', 'member', 'guest'] satisfies MemberRole[]

/** Returns null for unknown roles, which then have no permissions. */
export const toMemberRole = (role: string | null | undefined): MemberRole | null =>
  roles.includes(role) ? (role as MemberRole) : null

/** Whether a user may assign issues to an agent. */
export const canAssignAgent = (
  agent: Parameters<typeof canAssignAgentToIssue>[0],
  userId: string | null | undefined,
  role: string | null | undefined,
): boolean => canAssignAgentToIssue(agent, { userId: userId ?? null, role: toMemberRole(role) }).allowed
