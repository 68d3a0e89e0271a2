import type { Agent } from '../types/agent.ts'
import type { MemberRole } from '../types/workspace.ts'

// The server enforces the same rules. Screens use these to decide what to offer, and to explain what is unavailable.

export interface PermissionContext {
  /** Null when nobody is signed in. */
  userId: string | null
  /** Null if the person isn't a member of the workspace. */
  role: MemberRole | null
}

export type DenialReason =
  | 'not_authenticated'
  | 'guest_role'
  | 'not_member'
  | 'not_resource_owner'
  | 'private_visibility'
  | 'not_owner_role'
  | 'not_admin_role'
  | 'last_owner'
  | 'unknown'

export type PermissionDecision =
  | { allowed: true; reason: 'allowed'; message: '' }
  | { allowed: false; reason: DenialReason; message: string }

export const allowed: PermissionDecision = { allowed: true, reason: 'allowed', message: '' }
export const denied = (reason: DenialReason, message: string): PermissionDecision => ({
  allowed: false,
  reason,
  message,
})

export const isAdminRole = (role: MemberRole | null): boolean => role === 'owner' || role === 'admin'

function canEdit(
  kind: 'agent' | 'skill',
  creatorId: string | null | undefined,
  { userId, role }: PermissionContext,
): PermissionDecision {
  if (userId === null) return denied('not_authenticated', `Sign in to edit this ${kind}.`)
  if (role === 'guest') return denied('guest_role', `Guests can't edit ${kind}s.`)
  if (isAdminRole(role) || creatorId === userId) return allowed
  const owner = kind === 'agent' ? 'agent owner' : 'creator'
  return denied('not_resource_owner', `Only the ${owner} and workspace admins can edit this ${kind}.`)
}

/** Decides whether the person can edit, archive or restore an agent. */
export const canEditAgent = (agent: Pick<Agent, 'owner_id'>, context: PermissionContext): PermissionDecision =>
  canEdit('agent', agent.owner_id, context)

export const canEditSkill = (skill: { created_by?: string | null }, context: PermissionContext): PermissionDecision =>
  canEdit('skill', skill.created_by, context)

/** Who wants to delete something: the user's id and role, and the workspace's agents. */
export type Deleter = [
  userId: string | null | undefined,
  role: MemberRole | null | undefined,
  agents: readonly Pick<Agent, 'id' | 'owner_id'>[],
]

/** Members can delete what they or their agents have created, admins everything, and guests nothing. */
export function canDeleteWorkOf(
  creator: { type: string | null | undefined; id: string | null | undefined },
  ...[userId, role, agents]: Deleter
): boolean {
  if (!userId || !role || role === 'guest') return false
  if (isAdminRole(role)) return true
  if (creator.type === 'member') return creator.id === userId
  return creator.type === 'agent' && agents.some(({ id, owner_id }) => id === creator.id && owner_id === userId)
}

type AgentAccess = Pick<Agent, 'owner_id' | 'permission_mode' | 'invocation_targets'>

/**
 * Decides whether the person can start an agent, by assigning or mentioning it or in a chat. Admins can't start
 * somebody else's personal agent.
 */
export function canAssignAgentToIssue(agent: AgentAccess, { userId, role }: PermissionContext): PermissionDecision {
  if (userId === null) return denied('not_authenticated', 'Sign in to assign agents.')
  if (role === 'guest') return denied('guest_role', "Guests can't assign work to agents.")
  if (agent.owner_id === userId) return allowed
  if (agent.permission_mode === 'private')
    return denied('private_visibility', 'Personal agent — only the owner can assign work.')
  const targets = agent.invocation_targets ?? []
  if (targets.some(({ target_type }) => target_type === 'workspace'))
    return role === null ? denied('not_member', 'Join this workspace to assign agents.') : allowed
  if (targets.some(({ target_type, target_id }) => target_type === 'member' && target_id === userId)) return allowed
  return denied('private_visibility', "Restricted agent — you don't have access to assign work to it.")
}

/** An agent without a runtime can't be assigned work. */
export const isAgentRuntimeBound = ({ runtime_bound, runtime_id }: Pick<Agent, 'runtime_bound' | 'runtime_id'>) =>
  runtime_bound ?? Boolean(runtime_id?.trim())
