import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import type { IssueTableGroupDescriptor } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { CreateDefaults } from '../../grouping/board-group.ts'
import type { MoveIssue } from '../../drag/move-updates.ts'

/** The groups that the server divides a surface's issues into, and the pages of each. */
export interface GroupBranches {
  enabled: boolean
  /** In the server's order. Those of a compound group carry their cells. */
  descriptors: readonly IssueTableGroupDescriptor[]
  /** The loaded issues of all groups. */
  issues: readonly Issue[]
  /** By the key of a group, or of a cell. */
  pagination: ReadonlyMap<string, BranchPagination>
  isError: boolean
  hasMoreGroups: boolean
  isLoadingMoreGroups: boolean
  loadMoreGroups: () => void
  retryGroups: () => void
}

/** What a surface gives the views that draw its loaded issues. Each takes of it what it needs. */
export interface IssueViewProps {
  /** In the server's order. */
  issues: readonly Issue[]
  /** The keys that get a column or a section, in order. */
  visibleStatuses: readonly string[]
  childProgressMap: ReadonlyMap<string, ChildProgress>
  projectMap: ReadonlyMap<string, Project>
  /** On a project's own surface. */
  projectId?: string
  /** Absent where the order can't be changed. */
  onMoveIssue?: MoveIssue
  /** Absent for those who may create none. */
  onCreateIssue?: (defaults: CreateDefaults) => void
  /** By status key. */
  statusPagination: ReadonlyMap<string, BranchPagination>
  groupBranches: GroupBranches
}
