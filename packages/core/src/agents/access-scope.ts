import type { Agent } from '../types/agent.ts'

/** Who can give an agent work, as screens put it. */
export type AgentAccessScope = 'workspace' | 'specific-people' | 'owner-only'

/** An agent that is shared with nobody yet is its owner's alone. */
export function effectiveAccessScope(
  permissionMode: Agent['permission_mode'],
  invocationTargets: Agent['invocation_targets'],
): AgentAccessScope {
  if (permissionMode === 'private' || !invocationTargets?.length) return 'owner-only'
  return invocationTargets.some(({ target_type }) => target_type === 'workspace') ? 'workspace' : 'specific-people'
}
