import { hasStatus } from '../api/api-error.ts'
import { isRecord } from '../lib/is-record.ts'
import type { Agent } from '../types/agent.ts'

/** An agent in an error response. Servers may send additional fields. */
export type AffectedAgent = Pick<Agent, 'id' | 'name'> & Partial<Agent>

export interface ActiveAgentsConflict {
  code: 'runtime_has_active_agents' | 'runtime_delete_plan_changed'
  activeAgents: AffectedAgent[]
}

const isCode = (code: unknown): code is ActiveAgentsConflict['code'] =>
  code === 'runtime_has_active_agents' || code === 'runtime_delete_plan_changed'

/** Parses agents from an error response. Entries without an id or name are skipped. */
export const affectedAgentsIn = (agents: unknown): AffectedAgent[] =>
  Array.isArray(agents)
    ? agents.filter(
        (agent: unknown): agent is AffectedAgent =>
          isRecord(agent) && typeof agent['id'] === 'string' && typeof agent['name'] === 'string',
      )
    : []

/**
 * The agents that would lose their runtime, if the server refused to delete it because of them. Null for other errors.
 */
export function parseActiveAgentsConflict(error: unknown): ActiveAgentsConflict | null {
  if (!hasStatus(error, 409) || !isRecord(error.body)) return null
  const { code, active_agents } = error.body
  return isCode(code) ? { code, activeAgents: affectedAgentsIn(active_agents) } : null
}
