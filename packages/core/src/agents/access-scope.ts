import type { Agent } from '../types/agent.ts'

/** The people who can assign work to an agent. */
export type AgentAccessScope = 'workspace' | 'specific-people' | 'owner-only'

/** A shared agent without any targets counts as "owner-only", since nobody else can use it. */
export function effectiveAccessScope(
  permissionMode: Agent['permission_mode'],
  invocationTargets: Agent['invocation_targets'],
): AgentAccessScope {
  if (permissionMode === 'private' || !invocationTargets?.length) return 'owner-only'
  return invocationTargets.some(({ target_type }) => target_type === 'workspace') ? 'workspace' : 'specific-people'
}
