import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { Agent } from '../types/agent.ts'
import { agentListOptions } from './agent-list.ts'
import type { AgentPresenceDetail, PresenceMap } from './presence.ts'
import { useWorkspacePresenceMap } from './use-agent-presence.ts'

/** Its work waits for a machine that is offline. One that was lost a moment ago may come back by itself. */
export const isAgentStuck = ({ availability, queuedCount }: AgentPresenceDetail): boolean =>
  availability === 'offline' && queuedCount > 0

export interface TeamAgentStatus {
  /** Without archived ones. */
  agents: Agent[]
  stuck: Agent[]
  working: Agent[]
  byAgent: PresenceMap
}

const noAgents: Agent[] = []

/** Who is at work in a workspace, and who waits in vain. An agent is one of them at most. */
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

/** How many runs wait for machines that are offline. */
export const countStuckWork = ({ stuck, byAgent }: TeamAgentStatus): number =>
  stuck.reduce((sum, { id }) => sum + (byAgent.get(id)?.queuedCount ?? 0), 0)
