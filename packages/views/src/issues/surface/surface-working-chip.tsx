import { issueTableFacetsOptions } from '@quorvel/core/issues/surface/table-options.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueTableFacets, IssueTableQuery } from '@quorvel/core/types/issue-table.ts'
import { useQuery } from '@tanstack/react-query'
import { WorkspaceAgentWorkingChip } from '../../runs/activity/workspace-agent-working-chip.tsx'
import { useViewStore } from './context/view-store.tsx'

/** Returns null if the response has no such facet. An empty list would mean that no agent is working. */
const workingAgentsOf = ({ facets }: IssueTableFacets) =>
  facets
    .find(({ kind }) => kind === 'working_agents')
    ?.values.map(({ key, count }) => ({ id: key, running_task_count: count })) ?? null

/**
 * Shows which agents are working on the issues of a page. Runs its own query, so that only this chip rerenders when
 * agents start and stop.
 */
export function SurfaceWorkingChip({ query }: { query: IssueTableQuery }) {
  const ws = useWorkspaceId()
  const isOn = useViewStore((state) => state.agentRunningFilter)
  const toggle = useViewStore((state) => state.toggleAgentRunningFilter)
  const { data } = useQuery({
    ...issueTableFacetsOptions(ws, { query, facets: [{ kind: 'working_agents' }], include_total: false }),
    // Wait until the issues have rendered, because their requests are more important.
    enabled: useIsPainted() && ws !== '',
    select: workingAgentsOf,
  })
  return <WorkspaceAgentWorkingChip value={isOn} onToggle={toggle} agents={data ?? undefined} />
}
