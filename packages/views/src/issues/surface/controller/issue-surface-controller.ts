import type { ActiveIssueFilters } from '@quorvel/core/issues/filters/apply-issue-filters.ts'
import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import type { IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import type { IssueTableFacetKind, IssueTableFacets, IssueTableQuery } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { CreateDefaults } from '../../grouping/board-group.ts'
import type { MoveIssue } from '../../drag/move-updates.ts'
import type { GroupBranches } from '../views/issue-view-props.ts'
import type { IssueSelectionStore } from '../context/selection.tsx'
import type { IssueSurfaceActions } from '../context/surface-actions.tsx'
import type { TableViewProps } from '../views/surface-view-props.ts'

export interface IssueSurfaceControllerInput {
  scope: IssueSurfaceScope
  /** The view modes that the page offers. */
  modes: readonly IssueViewMode[]
  /** Default values for new issues, in addition to those that follow from the scope. */
  createDefaults?: CreateDefaults
  /** The current search text, for pages with their own search field. */
  search?: string
}

/**
 * A failed request without which the page can't be filtered. The page shows this error, because an empty list would
 * wrongly say that there are no issues.
 */
export interface FilterDependencyError {
  kind: 'status' | 'working' | 'unread' | 'relation' | 'issues'
  retry: () => void
}

/** A filter dimension whose counts the filter menu shows. */
export interface TableFacet {
  kind: IssueTableFacetKind
  property_id?: string
}

/** The data and actions of an issue page, for its header, content and views. */
export interface IssueSurfaceController {
  viewMode: IssueViewMode
  /** The filtered issues of the board, list and swimlanes. */
  issues: readonly Issue[]
  /** The same issues before the page's own filters were applied. */
  surfaceIssues: readonly Issue[]
  /** The issues with all filters applied except the status filter. */
  swimlaneIssues: readonly Issue[]
  filteredGanttIssues: readonly Issue[]
  /** The issues of the Gantt chart that agents are working on. Undefined in other views. */
  ganttWorkingScopeIssues?: readonly Issue[]
  visibleStatuses: readonly string[]
  /** Every status that can have a column on this page, including hidden ones. */
  columnStatuses: readonly string[]
  statusPagination: ReadonlyMap<string, BranchPagination>
  groupBranches: GroupBranches
  activeFilters: ActiveIssueFilters
  childProgressMap: ReadonlyMap<string, ChildProgress>
  projectMap: ReadonlyMap<string, Project>
  projectId?: string
  /** The server query for the current filters and sorting. Keeps its identity while its content is the same. */
  tableQuerySpec: IssueTableQuery
  tableSearch: string
  setTableSearch: (search: string) => void
  exportTableIssues: TableViewProps['exportIssues']
  resolveTableExportLookups: TableViewProps['resolveExportLookups']
  /** The server's counts for the dimension that is open in the filter menu. */
  tableFacetCounts: IssueTableFacets | undefined
  /** Whether all issues are loaded, so that counting them in the client is exact. */
  facetCountsExact: boolean
  setActiveTableFacet: (facet: TableFacet | null) => void
  actions: IssueSurfaceActions
  moveIssue: MoveIssue
  openCreateIssue: (defaults?: CreateDefaults) => void
  selection: IssueSelectionStore
  filterDependencyError?: FilterDependencyError
  isLoading: boolean
  /** Whether the displayed issues are being refetched. */
  isRefreshing: boolean
  isEmpty: boolean
  hasActiveFilters: boolean
}
