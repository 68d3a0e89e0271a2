import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { Agent } from '../types/agent.ts'
import { agentListOptions } from './agent-list.ts'
import type { AgentPresenceDetail, PresenceMap } from './presence.ts'
import { useWorkspacePresenceMap } from './use-agent-presence.ts'

/**
 * The agent has queued work but its machine is offline. An unstable machine may come back by itself and doesn't count.
 */
export const isAgentStuck = ({ availability, queuedCount }: AgentPresenceDetail): boolean =>
  availability === 'offline' && queuedCount > 0

export interface TeamAgentStatus {
  /** The workspace's agents except archived ones. */
  agents: Agent[]
  stuck: Agent[]
  working: Agent[]
  byAgent: PresenceMap
}

const noAgents: Agent[] = []

/** The agents that are working, and those whose work is stuck. An agent is in one of the lists at most. */
export function useTeamAgentStatus(wsId: string): TeamAgentStatus {
  const { data = noAgents } = useQuery(agentListOptions(wsId))
  const { byAgent } = useWorkspacePresenceMap(wsId)
  return useMemo(() => {
    const agents = data.filter(({ archived_at }) => !archived_at)
    const isStuck = ({ id }: Agent) => {
      const detail = byAgent.get(id)
      return detail !== undefined && isAgentStuck(detail)
    }
    return {
      agents,
      stuck: agents.filter(isStuck),
      working: agents.filter((agent) => byAgent.get(agent.id)?.workload === 'working' && !isStuck(agent)),
      byAgent,
    }
  }, [data, byAgent])
}

/** The number of queued runs whose machine is offline. */
export const countStuckWork = ({ stuck, byAgent }: TeamAgentStatus): number =>
  stuck.reduce((sum, { id }) => sum + (byAgent.get(id)?.queuedCount ?? 0), 0)
