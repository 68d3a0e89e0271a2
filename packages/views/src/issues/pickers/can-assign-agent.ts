import { canAssignAgentToIssue } from '@quorvel/core/agents/permissions.ts'
import type { MemberRole } from '@quorvel/core/types/workspace.ts'

const roles: readonly unknown[] = ['owner', 'admin', 'member', 'guest'] satisfies MemberRole[]

/** A role that this client doesn't know gives no rights. */
export const toMemberRole = (role: string | null | undefined): MemberRole | null =>
  roles.includes(role) ? (role as MemberRole) : null

/** Whether somebody may give an agent work. */
export const canAssignAgent = (
  agent: Parameters<typeof canAssignAgentToIssue>[0],
  userId: string | null | undefined,
  role: string | null | undefined,
): boolean => canAssignAgentToIssue(agent, { userId: userId ?? null, role: toMemberRole(role) }).allowed
