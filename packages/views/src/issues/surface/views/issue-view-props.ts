import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import type { IssueTableGroupDescriptor } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { CreateDefaults } from '../../grouping/board-group.ts'
import type { MoveIssue } from '../../drag/move-updates.ts'

/** The groups into which the server divides the issues of a page, with the pagination of each group. */
export interface GroupBranches {
  enabled: boolean
  /** The groups in the server's order. With two levels of grouping, each group contains its cells. */
  descriptors: readonly IssueTableGroupDescriptor[]
  /** The loaded issues of all groups. */
  issues: readonly Issue[]
  /** The pagination of each group or cell, by its key. */
  pagination: ReadonlyMap<string, BranchPagination>
  isError: boolean
  hasMoreGroups: boolean
  isLoadingMoreGroups: boolean
  loadMoreGroups: () => void
  retryGroups: () => void
}

/** Common props of the views that render loaded issues. */
export interface IssueViewProps {
  /** The loaded issues in the server's order. */
  issues: readonly Issue[]
  /** The keys of the statuses that have a column or section, in order. */
  visibleStatuses: readonly string[]
  childProgressMap: ReadonlyMap<string, ChildProgress>
  projectMap: ReadonlyMap<string, Project>
  /** Set only on a project's page. */
  projectId?: string
  /** Undefined if the issues can't be moved. */
  onMoveIssue?: MoveIssue
  /** Undefined if the user can't create issues. */
  onCreateIssue?: (defaults: CreateDefaults) => void
  /** The pagination of each status column, by status key. */
  statusPagination: ReadonlyMap<string, BranchPagination>
  groupBranches: GroupBranches
}
