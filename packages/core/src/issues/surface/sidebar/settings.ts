import type { IssueStatus, IssueStatusCategory } from '../../../types/issue.ts'
import type { ProjectStatus } from '../../../types/project.ts'
import { normalizeIssueStatusCategory } from '../../status-category.ts'
import type { IssueSortField, SortDirection } from '../../stores/view-state.ts'

/** How expanded rows of the work panel list their issues. */
export interface SidebarIssueSettings {
  sortBy: IssueSortField
  sortDirection: SortDirection
  /** Null until the user changes it. Only open issues are listed then. */
  hiddenStatuses: string[] | null
  assignee: 'anyone' | 'me' | 'my_agents' | 'me_and_my_agents'
  showSubIssues: boolean
}

/** Which projects the work panel lists, and how. */
export interface SidebarProjectSettings {
  ordering: 'manual' | 'name' | 'updated' | 'created'
  statuses: ProjectStatus[]
  onlyMine: boolean
  showCount: boolean
  showNoProject: boolean
  minimalIcons: boolean
}

export const DEFAULT_SIDEBAR_ISSUE_SETTINGS: SidebarIssueSettings = {
  sortBy: 'updated_at',
  sortDirection: 'desc',
  hiddenStatuses: null,
  assignee: 'anyone',
  showSubIssues: true,
}

export const DEFAULT_SIDEBAR_PROJECT_SETTINGS: SidebarProjectSettings = {
  ordering: 'manual',
  statuses: ['planned', 'in_progress', 'paused'],
  onlyMine: false,
  showCount: false,
  showNoProject: true,
  minimalIcons: false,
}

type StatusEntry = Pick<IssueStatus, 'key' | 'category'>

const FINISHED: readonly unknown[] = ['done', 'closed'] satisfies IssueStatusCategory[]

export const openStatusKeys = (statuses: readonly StatusEntry[]): string[] =>
  statuses.filter(({ category }) => !FINISHED.includes(normalizeIssueStatusCategory(category))).map(({ key }) => key)

export const shownSidebarStatuses = (
  { hiddenStatuses }: Pick<SidebarIssueSettings, 'hiddenStatuses'>,
  statuses: readonly StatusEntry[],
): string[] =>
  hiddenStatuses
    ? statuses.map(({ key }) => key).filter((key) => !hiddenStatuses.includes(key))
    : openStatusKeys(statuses)
