import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import { filterDependencyState } from '@quorvel/core/issues/surface/filter-dependency.ts'
import { useFilterFacts } from '@quorvel/core/issues/surface/use-filter-facts.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { SurfaceView } from './use-surface-view.ts'

/** Loads what the active filters need before the issues can be requested. */
export function useQueryRequirements({ view, usesGantt, usesGroups }: SurfaceView, catalog: IssueStatusCatalog) {
  const filtersHere = usesGantt || usesGroups
  const facts = useFilterFacts(useWorkspaceId(), view, { filtersHere, showsWork: usesGantt })
  const catalogSource = { data: catalog.isLoaded || undefined, isError: catalog.isError, refetch: catalog.retry }
  const needsWork = view.agentRunningFilter || (filtersHere && view.agentIdleFilter)
  const working = filterDependencyState(needsWork, [facts.workingSource])
  const unread = filterDependencyState(view.unreadFilter, [facts.unreadSource])
  return {
    facts,
    status: filterDependencyState(true, [catalogSource]),
    working,
    unread,
    /** Without these, the query would ignore their filters and briefly show all issues. */
    canAsk: !working.unresolved && !unread.unresolved,
  }
}
