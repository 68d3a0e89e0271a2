import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { IssueSortField, IssueViewStoreActions, SortDirection } from '@quorvel/core/issues/stores/view-state.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { MouseEvent } from 'react'
import type { PageFacts } from '../surface/facts/page-facts.ts'

/** The data that all headers and cells of a table share. A change re-renders all of them. */
export interface TableViewMeta extends Pick<
  IssueViewStoreActions,
  'toggleTableColumn' | 'reorderTableColumn' | 'toggleTableParentCollapsed'
> {
  page: PageFacts
  properties: readonly Property[]
  propertyById: ReadonlyMap<string, Property>
  projectMap: ReadonlyMap<string, Project>
  childProgressMap: ReadonlyMap<string, ChildProgress>
  /** Pull requests by issue id, newest first. Empty if no column shows them. */
  pullRequests: Readonly<Record<string, readonly PullRequest[]>>
  columnLabel: (key: string) => string
  statusLabel: (status: string) => string
  sortBy: IssueSortField
  sortDirection: SortDirection
  onSort: (field: IssueSortField, direction: SortDirection) => void
  /** Changes an issue. Null if the issues are read-only. */
  updateIssue: ((issue: Issue, patch: IssueUpdate) => void) | null
  openIssue: (issue: Issue, event: MouseEvent) => void
  /** Opens the dialog for a new sub-issue. Undefined for guests, who can't create issues. */
  createSubIssue?: (issue: Issue) => void
}

export const getTableViewMeta = ({ options }: { options: { meta?: object } }) => options.meta as TableViewMeta
