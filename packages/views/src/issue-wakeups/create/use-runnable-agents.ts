import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { canAssignAgentToIssue, isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

/** Returns the agents that the user may wake, according to the same rules as on the server. */
export function useRunnableAgents(ws: string): Agent[] {
  const { data: agents } = useQuery(agentListOptions(ws))
  const { userId, role } = useCurrentMember(ws)
  return useMemo(
    () =>
      agents?.filter(
        (agent) =>
          !agent.archived_at && isAgentRuntimeBound(agent) && canAssignAgentToIssue(agent, { userId, role }).allowed,
      ) ?? [],
    [agents, userId, role],
  )
}
