import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { agentRunCounts30dOptions } from '@quorvel/core/agents/agent-lists.ts'
import {
  agentsInScope,
  createAgentRows,
  matchesAgentSearch,
  rowMatchesFilters,
  sortAgentRows,
} from '@quorvel/core/agents/agent-rows.ts'
import { AGENT_SCOPES, agentScopeOf, useAgentsViewStore } from '@quorvel/core/agents/agents-view-store.ts'
import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { useWorkspacePresenceMap } from '@quorvel/core/agents/use-agent-presence.ts'
import { useWorkspaceActivityMap } from '@quorvel/core/agents/use-workspace-activity.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { memberListOptions, useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'

const none: never[] = []

/** Returns the agents in the selected scope, and the filtered and sorted rows for the list. */
export function useAgentRows() {
  const ws = useWorkspaceId()
  const view = useAgentsViewStore()
  const { filters, sortField, sortDirection, search } = view
  const scope = agentScopeOf(view.scope)
  const query = useQuery(agentListOptions(ws))
  const runtimeQuery = useQuery(runtimeListOptions(ws))
  const runCountQuery = useQuery(agentRunCounts30dOptions(ws))
  const { data: agents = none } = query
  const { data: runtimes = none } = runtimeQuery
  const { data: runCounts = none } = runCountQuery
  const { data: members = none } = useQuery(memberListOptions(ws))
  const presence = useWorkspacePresenceMap(ws)
  const activity = useWorkspaceActivityMap(ws)
  const { userId, role } = useCurrentMember(ws)
  const isAdmin = isAdminRole(role)
  const nameMatches = useNameMatch()

  const [buildRows] = useState(createAgentRows)
  const scoped = useMemo(
    () =>
      buildRows(agentsInScope(agents, scope, userId), {
        runtimes,
        members,
        runCounts,
        presence: presence.byAgent,
        activity: activity.byAgent,
        userId,
        isAdmin,
      }),
    [buildRows, agents, scope, userId, runtimes, members, runCounts, presence.byAgent, activity.byAgent, isAdmin],
  )
  const rows = useMemo(() => {
    const shown = scoped.filter(
      (row) => rowMatchesFilters(row, filters) && matchesAgentSearch(row, search, nameMatches),
    )
    return sortAgentRows(shown, sortField, sortDirection)
  }, [scoped, filters, search, nameMatches, sortField, sortDirection])
  const counts = useMemo(
    () => new Map(AGENT_SCOPES.map((name) => [name, agentsInScope(agents, name, userId).length])),
    [agents, userId],
  )
  // Rows are only shown when all data for their order has loaded, so that they never change their position.
  const isLoading =
    query.isPending ||
    (sortField === 'lastActive' && activity.loading) ||
    ((sortField === 'lastActive' || sortField === 'runs') && runCountQuery.isPending) ||
    (filters.availability.length > 0 && presence.loading)
  return {
    query,
    view,
    scope,
    scoped,
    rows,
    counts,
    members,
    userId,
    isLoading,
    areRunsKnown: runCountQuery.data !== undefined,
    isEmpty: query.isSuccess && agents.length === 0,
    /** Undefined while the runtimes are loading. */
    hasRuntime: runtimeQuery.data && runtimes.length > 0,
  }
}
