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
  /** The views that the page offers. */
  modes: readonly IssueViewMode[]
  /** What new issues start with beside what follows from the scope. */
  createDefaults?: CreateDefaults
  /** For pages with a search field of their own. */
  search?: string
}

/** Something without which nothing can be shown. Until it has been read, nothing may pass for "no issues". */
export interface FilterDependencyError {
  kind: 'status' | 'working' | 'unread' | 'relation' | 'issues'
  retry: () => void
}

/** A dimension whose counts the filter menu shows. */
export interface TableFacet {
  kind: IssueTableFacetKind
  property_id?: string
}

/** All that a page of issues shows, for its header, its body and its views. */
export interface IssueSurfaceController {
  viewMode: IssueViewMode
  /** The rows of board, list and lanes. */
  issues: readonly Issue[]
  /** The same before this page has filtered them. */
  surfaceIssues: readonly Issue[]
  /** Filtered by everything but the status. */
  swimlaneIssues: readonly Issue[]
  filteredGanttIssues: readonly Issue[]
  /** Of the chart's issues, those that agents work on. Absent outside of it. */
  ganttWorkingScopeIssues?: readonly Issue[]
  visibleStatuses: readonly string[]
  /** Every status that can have a column here, hidden ones too. */
  columnStatuses: readonly string[]
  statusPagination: ReadonlyMap<string, BranchPagination>
  groupBranches: GroupBranches
  activeFilters: ActiveIssueFilters
  childProgressMap: ReadonlyMap<string, ChildProgress>
  projectMap: ReadonlyMap<string, Project>
  projectId?: string
  /** The same object as long as it asks the same. */
  tableQuerySpec: IssueTableQuery
  tableSearch: string
  setTableSearch: (search: string) => void
  exportTableIssues: TableViewProps['exportIssues']
  resolveTableExportLookups: TableViewProps['resolveExportLookups']
  /** For the dimension that the filter menu has open. */
  tableFacetCounts: IssueTableFacets | undefined
  /** Whether all issues are loaded, so that counting them is exact. */
  facetCountsExact: boolean
  setActiveTableFacet: (facet: TableFacet | null) => void
  actions: IssueSurfaceActions
  moveIssue: MoveIssue
  openCreateIssue: (defaults?: CreateDefaults) => void
  selection: IssueSelectionStore
  filterDependencyError?: FilterDependencyError
  isLoading: boolean
  /** What is shown is being read again. */
  isRefreshing: boolean
  isEmpty: boolean
  hasActiveFilters: boolean
}
