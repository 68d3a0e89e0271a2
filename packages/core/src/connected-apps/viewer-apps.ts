import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { agentListOptions } from '../agents/agent-list.ts'
import { canAssignAgentToIssue, type PermissionContext } from '../agents/permissions.ts'
import type { AgentApp, AppsOverview } from '../api/endpoints/connected-apps.ts'
import type { Agent } from '../types/agent.ts'
import { useCurrentMember } from '../workspace/members.ts'

/**
 * The agent apps that can act through a team account or through the viewer's own. A run uses the personal account of
 * the member who started it, so an agent that the viewer can't run never acts as the viewer.
 */
export function agentAppsForViewer(
  agentApps: readonly AgentApp[],
  agents: readonly Agent[],
  viewer: PermissionContext,
): AgentApp[] {
  const current = new Map(agents.filter(({ archived_at }) => !archived_at).map((agent) => [agent.id, agent]))
  return agentApps.filter(({ agent_id, account_scope }) => {
    const agent = current.get(agent_id)
    return agent && (account_scope === 'team' || canAssignAgentToIssue(agent, viewer).allowed)
  })
}

/**
 * The overview with only the agent apps that concern the viewer, and with none while agents and members load. Only for
 * display: a save built from it would remove the apps that it leaves out.
 */
export function useViewerAppsOverview(ws: string, overview: AppsOverview | undefined): AppsOverview | undefined {
  const { data: agents } = useQuery(agentListOptions(ws))
  const { userId, role, isLoading } = useCurrentMember(ws)
  return useMemo(() => {
    if (!overview) return undefined
    const isCertain = agents !== undefined && !isLoading
    return {
      ...overview,
      agent_apps: isCertain ? agentAppsForViewer(overview.agent_apps, agents, { userId, role }) : [],
    }
  }, [overview, agents, userId, role, isLoading])
}
