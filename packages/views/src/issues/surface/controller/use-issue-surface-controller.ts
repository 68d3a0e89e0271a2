import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { FILTER_FIELDS } from '@quorvel/core/issues/filters/filter-fields.ts'
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { IssueViewState, IssueViewStoreState } from '@quorvel/core/issues/stores/view-state.ts'
import { statusCountsFromFacets } from '@quorvel/core/issues/surface/branches/status-counts.ts'
import { useIssueGroupBranches } from '@quorvel/core/issues/surface/branches/use-issue-group-branches.ts'
import { useIssueStatusBranches } from '@quorvel/core/issues/surface/branches/use-issue-status-branches.ts'
import { exportTableIssues } from '@quorvel/core/issues/surface/export-table-issues.ts'
import { combineFilterDependencies, filterDependencyState } from '@quorvel/core/issues/surface/filter-dependency.ts'
import { hasFilters } from '@quorvel/core/issues/surface/has-filters.ts'
import { buildIssueSurfaceQueryPlan } from '@quorvel/core/issues/surface/query-plan.ts'
import { issueTableFacetsOptions } from '@quorvel/core/issues/surface/table-options.ts'
import { filtersWithin, issueTableQuery } from '@quorvel/core/issues/surface/table-query.ts'
import { useDebouncedTableSearch } from '@quorvel/core/issues/surface/use-debounced-table-search.ts'
import { useFilterFacts } from '@quorvel/core/issues/surface/use-filter-facts.ts'
import { useSameValue } from '@quorvel/core/issues/surface/use-same-value.ts'
import { useToday } from '@quorvel/core/lib/use-today.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueTableGroup } from '@quorvel/core/types/issue-table.ts'
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useCallback, useMemo, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useBoardGrouping } from '../../grouping/use-board-grouping.ts'
import { createIssueSelection } from '../context/selection.tsx'
import { useViewStore } from '../context/view-store.tsx'
import { branchesDependency } from './branches-dependency.ts'
import type {
  FilterDependencyError,
  IssueSurfaceController,
  IssueSurfaceControllerInput,
  TableFacet,
} from './issue-surface-controller.ts'
import { useIssueSurfaceActions } from './use-issue-surface-actions.ts'
import { useIssueSurfaceData } from './use-issue-surface-data.ts'
import { useStatusColumns } from './use-status-columns.ts'

const noDefaults = {}

/**
 * The view settings that affect the queries. The page subscribes only to these, so that collapsing a section or
 * resizing a column doesn't rerender all of it.
 */
const QUERY_FIELDS = [
  ...FILTER_FIELDS,
  'dateFilter',
  'viewMode',
  'grouping',
  'swimlaneGrouping',
  'sortBy',
  'sortDirection',
  'showSubIssues',
  'hiddenStatuses',
  'ganttShowCompleted',
  'cardProperties',
] as const satisfies (keyof IssueViewState)[]
type QueryView = Pick<IssueViewState, (typeof QUERY_FIELDS)[number]>

const queryViewOf = (state: IssueViewStoreState) =>
  Object.fromEntries(QUERY_FIELDS.map((field) => [field, state[field]])) as unknown as QueryView

function groupOf({ viewMode, grouping, swimlaneGrouping }: QueryView): IssueTableGroup {
  if (viewMode === 'swimlane') return { kind: 'compound', primary: swimlaneGrouping, secondary: 'status' }
  const propertyId = propertyIdFromViewKey(grouping)
  if (propertyId !== null) return { kind: 'property', property_id: propertyId }
  return { kind: grouping === 'project' ? 'project' : 'assignee' }
}

/** Loads the issues and related data of a page, depending on its scope and view settings. */
export function useIssueSurfaceController({
  scope: givenScope,
  modes,
  createDefaults = noDefaults,
  search: pageSearch,
}: IssueSurfaceControllerInput): IssueSurfaceController {
  const ws = useWorkspaceId()
  const today = useToday()
  const scope = useSameValue(givenScope)
  const queryPlan = useMemo(() => buildIssueSurfaceQueryPlan(scope), [scope])
  const projectId = scope.type === 'project' ? scope.projectId : undefined

  const chosen = useViewStore(useShallow(queryViewOf))
  const { grouping } = useBoardGrouping(chosen.grouping)
  const stored = useMemo(() => ({ ...chosen, grouping }), [chosen, grouping])
  const view = useMemo(() => {
    const viewMode = modes.includes(stored.viewMode) ? stored.viewMode : (modes[0] ?? 'list')
    const within = { kind: scope.type === 'my' || scope.type === 'project' ? scope.type : 'workspace' } as const
    return { ...filtersWithin(stored, within), viewMode }
  }, [stored, modes, scope.type])
  const { viewMode } = view
  const usesGantt = viewMode === 'gantt'
  const usesTable = viewMode === 'table'
  const usesStatuses = viewMode === 'list' || (viewMode === 'board' && grouping === 'status')
  const usesGroups = !usesGantt && !usesTable && !usesStatuses

  const [tableSearch, setTableSearch] = useState('')
  const search = useDebouncedTableSearch(pageSearch ?? (usesTable ? tableSearch : ''))

  const catalog = useIssueStatuses(ws)
  const filtersHere = usesGantt || usesGroups
  const facts = useFilterFacts(ws, view, { filtersHere, showsWork: usesGantt })
  const { workingIssueIDs, activeIssueIDs, unreadIssueIDs, relationContext, relationSources } = facts
  const catalogSource = { data: catalog.isLoaded || undefined, isError: catalog.isError, refetch: catalog.retry }
  const statuses = filterDependencyState(true, [catalogSource])
  const needsWork = view.agentRunningFilter || (filtersHere && view.agentIdleFilter)
  const working = filterDependencyState(needsWork, [facts.workingSource])
  const unread = filterDependencyState(view.unreadFilter, [facts.unreadSource])

  const tableQuerySpec = useSameValue(
    useMemo(
      () =>
        issueTableQuery({
          scope,
          view,
          search,
          today,
          workingIssueIds: workingIssueIDs,
          unreadIssueIds: unreadIssueIDs,
        }),
      [scope, view, search, today, workingIssueIDs, unreadIssueIDs],
    ),
  )
  // Wait for the data that the active filters need. Without it, the query would ignore these filters and briefly show
  // all issues.
  const canAsk = !working.unresolved && !unread.unresolved

  const facets = useQuery({
    ...issueTableFacetsOptions(ws, { query: tableQuerySpec, facets: [{ kind: 'status' }], include_total: true }),
    enabled: canAsk && usesStatuses,
    placeholderData: keepPreviousData,
  })
  const counts = useMemo(() => statusCountsFromFacets(facets.data, catalog), [facets.data, catalog])
  const hasIssues = useCallback((status: string) => (counts.get(status) ?? 0) > 0, [counts])
  const columns = useStatusColumns({
    wsId: ws,
    projectId,
    catalog,
    hiddenStatusKeys: view.hiddenStatuses,
    hasIssues,
    ...view,
  })
  const { visibleStatuses } = columns

  const statusBranches = useIssueStatusBranches({
    wsId: ws,
    query: tableQuerySpec,
    statuses: visibleStatuses,
    facets: facets.data,
    facetsPending: facets.isPending,
    facetsFetching: facets.isFetching,
    enabled: canAsk && usesStatuses,
  })
  const groupBranches = useIssueGroupBranches({
    wsId: ws,
    query: tableQuerySpec,
    group: useSameValue(groupOf(view)),
    secondaryValues: visibleStatuses,
    enabled: canAsk && usesGroups,
  })

  const data = useIssueSurfaceData({
    wsId: ws,
    queryPlan,
    projectId,
    usesGantt,
    usesTable,
    serverStatusBranches: statusBranches,
    serverGroupBranches: groupBranches,
    ganttShowCompleted: view.ganttShowCompleted,
    loadProjects:
      viewMode === 'swimlane' || grouping === 'project' || view.cardProperties['project'] === true || usesGantt,
    filters: view,
    workingIssueIDs,
    activeIssueIDs,
    unreadIssueIDs,
    relationContext,
    relationSources,
    statusDependency: combineFilterDependencies(statuses, working, unread),
    today,
  })

  const [activeFacet, setActiveTableFacet] = useState<TableFacet | null>(null)
  const { data: tableFacetCounts } = useQuery({
    ...issueTableFacetsOptions(ws, {
      query: tableQuerySpec,
      facets: activeFacet ? [activeFacet] : [],
      include_total: false,
    }),
    enabled: canAsk && activeFacet !== null,
  })

  const defaults = useSameValue({ ...queryPlan.createDefaults, ...createDefaults })
  const [selection] = useState(createIssueSelection)
  const branches = usesStatuses ? statusBranches : groupBranches
  const issuesDependency = branchesDependency({
    statuses: statusBranches,
    visibleStatuses,
    counts: facets,
    groups: groupBranches,
  })
  return {
    ...data,
    ...columns,
    ...useIssueSurfaceActions({ createDefaults: defaults }),
    viewMode,
    statusPagination: statusBranches.pagination,
    groupBranches,
    projectId,
    tableQuerySpec,
    tableSearch,
    setTableSearch,
    exportTableIssues: useCallback(() => exportTableIssues(tableQuerySpec), [tableQuerySpec]),
    tableFacetCounts,
    facetCountsExact: usesGantt || (branches.enabled && branches.issues.length === branches.total),
    setActiveTableFacet,
    selection,
    filterDependencyError: firstError({
      status: statuses,
      working,
      unread,
      relation: combineFilterDependencies(data.relationDependency, data.projectCatalogDependency),
      issues: combineFilterDependencies(data.ganttDependency, issuesDependency),
    }),
    hasActiveFilters: hasFilters(view),
  }
}

function firstError(
  dependencies: Record<FilterDependencyError['kind'], ReturnType<typeof filterDependencyState>>,
): FilterDependencyError | undefined {
  const failed = Object.entries(dependencies).find(([, { error }]) => error)
  return failed && { kind: failed[0] as FilterDependencyError['kind'], retry: failed[1].retry }
}
