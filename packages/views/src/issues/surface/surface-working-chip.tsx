import { issueTableFacetsOptions } from '@quorvel/core/issues/surface/table-options.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueTableFacets, IssueTableQuery } from '@quorvel/core/types/issue-table.ts'
import { useQuery } from '@tanstack/react-query'
import { WorkspaceAgentWorkingChip } from '../../runs/activity/workspace-agent-working-chip.tsx'
import { useViewStore } from './context/view-store.tsx'

/** Undefined when the server has not told it: nobody would be another answer. */
const workingAgentsOf = ({ facets }: IssueTableFacets) =>
  facets
    .find(({ kind }) => kind === 'working_agents')
    ?.values.map(({ key, count }) => ({ id: key, running_task_count: count })) ?? null

/**
 * Who works on the issues that a surface lists. It reads them here and not with the issues, so that agents who start and stop draw this
 * chip again and not the page.
 */
export function SurfaceWorkingChip({ query }: { query: IssueTableQuery }) {
  const ws = useWorkspaceId()
  const isOn = useViewStore((state) => state.agentRunningFilter)
  const toggle = useViewStore((state) => state.toggleAgentRunningFilter)
  const { data } = useQuery({
    ...issueTableFacetsOptions(ws, { query, facets: [{ kind: 'working_agents' }], include_total: false }),
    // The issues come first.
    enabled: useIsPainted() && ws !== '',
    select: workingAgentsOf,
  })
  return <WorkspaceAgentWorkingChip value={isOn} onToggle={toggle} agents={data ?? undefined} />
}
