import type {
  IssueTableFacetsRequest,
  IssueTableFilters,
  IssueTableQuery,
  IssueTableScope,
} from '../../../types/issue-table.ts'
import type { IssueStatus } from '../../../types/issue.ts'
import { type BuiltinViewKey, filteredBuiltinBaseline } from '../../../issue-views/builtin-views.ts'
import { sortedIds } from '../table-query.ts'
import { openStatusKeys, shownSidebarStatuses, type SidebarIssueSettings } from './settings.ts'

/**
 * The request for the issues of an expanded row in the work panel. It is part of the cache key, so equal lists must
 * have equal requests.
 */
export interface SidebarRequest {
  table: IssueTableQuery
}

type BaseFilters = Omit<IssueTableFilters, 'include_sub_issues'>
type Statuses = readonly IssueStatus[]

const ASSIGNEE_RELATIONS: Record<SidebarIssueSettings['assignee'], string[]> = {
  anyone: [],
  me: ['assigned'],
  my_agents: ['my_agents'],
  me_and_my_agents: ['assigned', 'my_agents'],
}

/** Builds the request for one row. Null if the settings hide all statuses. */
function rowRequest(
  scope: IssueTableScope,
  filters: BaseFilters,
  settings: SidebarIssueSettings,
  statuses: Statuses,
): SidebarRequest | null {
  const shown = shownSidebarStatuses(settings, statuses)
  if (shown.length === 0) return null
  const { sortBy, sortDirection, showSubIssues } = settings
  return {
    table: {
      scope,
      filters: {
        ...filters,
        ...(shown.length < statuses.length && { statuses: shown }),
        include_sub_issues: showSubIssues,
      },
      sort: { field: sortBy, direction: sortDirection },
    },
  }
}

export function projectRowRequest(
  scope: IssueTableScope,
  filters: BaseFilters,
  settings: SidebarIssueSettings,
  statuses: Statuses,
  userId: string | undefined,
): SidebarRequest | null {
  const relations = ASSIGNEE_RELATIONS[settings.assignee]
  if (relations.length > 0 && !userId) return null
  return rowRequest(scope, { ...filters, ...(relations.length > 0 && { relations }) }, settings, statuses)
}

export const projectSidebarRequest = (
  projectId: string,
  settings: SidebarIssueSettings,
  statuses: Statuses,
  userId: string | undefined,
): SidebarRequest | null =>
  projectRowRequest({ kind: 'project', project_id: projectId }, {}, settings, statuses, userId)

export const noProjectSidebarRequest = (
  settings: SidebarIssueSettings,
  statuses: Statuses,
  userId: string | undefined,
): SidebarRequest | null =>
  projectRowRequest({ kind: 'workspace' }, { include_no_project: true }, settings, statuses, userId)

/** The key for issues without a project in the response to `noProjectCountRequest`. */
export const NO_PROJECT_FACET_KEY = '__none__'

/** Counts the open issues of all projects in one request, including sub-issues. */
export const noProjectCountRequest = (statuses: Statuses): IssueTableFacetsRequest => ({
  query: {
    scope: { kind: 'workspace' },
    filters: { statuses: openStatusKeys(statuses), include_sub_issues: true },
    sort: { field: 'position', direction: 'asc' },
  },
  facets: [{ kind: 'project' }],
  include_total: false,
})

/** The request for a built-in view's row. Ignores the assignee setting, because each view has its own filter for it. */
export const builtinSidebarRequest = (
  key: BuiltinViewKey,
  settings: SidebarIssueSettings,
  statuses: Statuses,
  workingIssueIds: Iterable<string> = [],
): SidebarRequest | null => {
  const baseline = filteredBuiltinBaseline({ id: key })
  const relations = baseline?.raw.relationFilters ?? []
  const filters: BaseFilters = {
    ...(baseline?.agentRunning && { working_issue_ids: sortedIds(workingIssueIds) }),
    ...(relations.length > 0 && { relations }),
  }
  return rowRequest({ kind: 'workspace' }, filters, settings, statuses)
}
