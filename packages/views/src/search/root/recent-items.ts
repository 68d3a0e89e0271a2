/*
 * Turns two stores of ids and visit times into full records for the palette's recent list. Issues
 * come from their own store and are read one by one; projects, agents and autopilots come from the
 * visit store and are looked up in their workspace lists. Visits whose record is absent, hidden or
 * archived drop out, and the rest are merged by time and cut to the maximum.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import type { Autopilot } from '@quorvel/core/api/endpoints/autopilots.ts'
import { autopilotListOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { selectRecentIssues, useRecentIssuesStore } from '@quorvel/core/issues/recent-issues.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { visibleRecord } from '@quorvel/core/issues/refs/use-issue-read-state.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { selectRecentVisits, useRecentVisitsStore } from '@quorvel/core/search/recent-visits.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useQueries, useQuery } from '@tanstack/react-query'

export type RecentItem = { id: string; visitedAt: number } & (
  | { type: 'issue'; issue: Issue }
  | { type: 'project'; project: Project }
  | { type: 'agent'; agent: Agent }
  | { type: 'autopilot'; autopilot: Autopilot }
)

const MAX_RECENT = 8
const none: readonly RecentItem[] = []

/** Returns the items that the user has opened recently, latest first. */
export function useRecentItems(open: boolean): readonly RecentItem[] {
  const ws = useWorkspaceId()
  const isGuest = useIsGuest(ws)
  const recentIssues = useRecentIssuesStore(selectRecentIssues(ws))
  const visits = useRecentVisitsStore(selectRecentVisits(ws))
  // Tells whether a list is worth fetching: without a visit of that type, its query stays
  // disabled.
  const has = (visited: string) => open && visits.some(({ type }) => type === visited)
  const issues = useQueries({
    queries: open ? recentIssues.map(({ id }) => issueDetailOptions(ws, id)) : [],
  })
  const { data: projects } = useQuery({ ...projectListOptions(ws), enabled: has('project') })
  const { data: agents } = useQuery({ ...agentListOptions(ws), enabled: has('agent') })
  const { data: autopilots } = useQuery({ ...autopilotListOptions(ws), enabled: has('autopilot') && !isGuest })
  // This return has to follow the hooks above, because React needs the same hooks in the same
  // order on each render.
  if (!open) return none

  // Query results come in the order of the queries, so the index pairs each one with its visit. An
  // issue without a visible record is skipped.
  const opened = issues.flatMap((read, index): RecentItem[] => {
    const issue = visibleRecord(read)
    const visit = recentIssues[index]
    return issue && visit ? [{ type: 'issue', ...visit, issue }] : []
  })
  // A visit finds nothing while its list is loading, so its row appears once the data arrives.
  const visited = visits.flatMap(({ type, id, visitedAt }): RecentItem[] => {
    const isIt = (candidate: { id: string }) => candidate.id === id
    if (type === 'project') {
      const project = projects?.projects.find(isIt)
      return project ? [{ type, id, visitedAt, project }] : []
    }
    if (type === 'agent') {
      const agent = agents?.find(isIt)
      return agent && !agent.archived_at ? [{ type, id, visitedAt, agent }] : []
    }
    // Visits that are neither projects nor agents end up here and are treated as autopilots.
    const autopilot = autopilots?.find(isIt)
    return autopilot && autopilot.status !== 'archived' ? [{ type, id, visitedAt, autopilot }] : []
  })
  // Sorting must come before the cut. With 6 issues and 5 other visits, the 8 latest of all 11
  // remain; cutting first would drop later entries of the second list however new they are.
  return [...opened, ...visited].toSorted((one, other) => other.visitedAt - one.visitedAt).slice(0, MAX_RECENT)
}
