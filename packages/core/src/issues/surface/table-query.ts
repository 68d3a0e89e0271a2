import type { ActorRef } from '../../types/actor.ts'
import type { IssueTableFilters, IssueTableQuery, IssueTableScope } from '../../types/issue-table.ts'
import { DIMENSION_QUERY_KEY, effectiveNegatedFilters } from '../filters/dimensions.ts'
import type { IssueFilterFields } from '../filters/filter-fields.ts'
import { advancedFilterToTableQuery, advancedFilterUsesField } from '../filters/filter-tree.ts'
import type { IssueViewState } from '../stores/view-state.ts'
import { issueDateFilterToApiParams } from './date-filter.ts'
import { assigneeTypesFilter, type IssueSurfaceScope } from './query-plan.ts'

export interface IssueTableQueryInput {
  scope: IssueSurfaceScope
  view: IssueFilterFields & Pick<IssueViewState, 'dateFilter' | 'showSubIssues' | 'sortBy' | 'sortDirection'>
  /** The debounced search text. */
  search?: string
  /** The viewer's day, YYYY-MM-DD. */
  today: string
  /** Issues with an active agent run. Undefined while loading. */
  workingIssueIds?: ReadonlySet<string>
  /** The viewer's unread issues. Undefined while loading. */
  unreadIssueIds?: ReadonlySet<string>
}

/** Builds the query that all lists, boards and tables of a page use. */
export function issueTableQuery({
  scope,
  view,
  search = '',
  today,
  workingIssueIds,
  unreadIssueIds,
}: IssueTableQueryInput): IssueTableQuery {
  const tableScope = issueTableScope(scope)
  const { date_field: field, date_start: start, date_end: end } = issueDateFilterToApiParams(view.dateFilter)
  const text = search.trim()
  return {
    scope: tableScope,
    filters: {
      ...issueTableFilters(view, tableScope, today),
      ...(field && { date: { field, start, end } }),
      ...(view.agentRunningFilter && workingIssueIds && { working_issue_ids: sortedIds(workingIssueIds) }),
      ...(view.agentIdleFilter && { idle_only: true }),
      ...(view.unreadFilter && unreadIssueIds && { unread_issue_ids: sortedIds(unreadIssueIds) }),
      include_sub_issues: view.showSubIssues,
    },
    ...(text && { search: text }),
    sort: viewTableSort(view),
  }
}

export const viewTableSort = ({
  sortBy,
  sortDirection,
}: Pick<IssueViewState, 'sortBy' | 'sortDirection'>): IssueTableQuery['sort'] => ({
  field: sortBy,
  direction: sortDirection,
})

/** Returns sorted ids for a query. Queries are part of cache keys, and equal queries must have equal keys. */
export const sortedIds = (ids: Iterable<string>): string[] => [...ids].toSorted()

function issueTableScope(scope: IssueSurfaceScope): IssueTableScope {
  switch (scope.type) {
    case 'workspace':
      return { kind: 'workspace', ...assigneeTypesFilter(scope.actorKind) }
    case 'project':
      return { kind: 'project', project_id: scope.projectId, ...assigneeTypesFilter(scope.actorKind) }
    case 'my':
      return { kind: 'my', relation: scope.relation === 'all' ? 'any' : scope.relation }
    case 'actor': {
      const actor: ActorRef = { type: scope.actorType, id: scope.actorId }
      return { kind: scope.relation === 'assigned' ? 'assignee' : 'creator', actor }
    }
    default:
      throw new Error('Team issue scope is not supported by the Table query')
  }
}

/**
 * Removes filters that the scope makes redundant: relations on the user's own issues, and projects on a project's page.
 */
export const filtersWithin = <Chosen extends IssueFilterFields>(
  chosen: Chosen,
  { kind }: Pick<IssueTableScope, 'kind'>,
): Chosen => ({
  ...chosen,
  ...(kind === 'project' && { projectFilters: [], includeNoProject: false }),
  ...(kind === 'my' && { relationFilters: [] }),
})

/**
 * Converts the selected dimensions, properties and rules to the server's format. Filters without an effect are omitted.
 */
export function issueTableFilters(
  chosen: IssueFilterFields,
  scope: IssueTableScope,
  today: string,
): Omit<IssueTableFilters, 'include_sub_issues'> {
  const fields = filtersWithin(chosen, scope)
  const negate = effectiveNegatedFilters(fields).map((dimension) => DIMENSION_QUERY_KEY[dimension])
  const advanced = advancedFilterToTableQuery(fields.advancedFilter)
  const usesDueDates = fields.dueDateFilters.length > 0 || advancedFilterUsesField(fields.advancedFilter, 'dueDate')
  const properties = Object.entries(fields.propertyFilters).filter(([, members]) => members.length > 0)
  return {
    ...filled('statuses', fields.statusFilters),
    ...filled('priorities', fields.priorityFilters),
    ...filled('assignees', fields.assigneeFilters),
    ...(fields.includeNoAssignee && { include_no_assignee: true }),
    ...filled('creators', fields.creatorFilters),
    ...filled('project_ids', fields.projectFilters),
    ...(fields.includeNoProject && { include_no_project: true }),
    ...filled('project_statuses', fields.projectStatusFilters),
    ...filled('label_ids', fields.labelFilters),
    ...filled('relations', fields.relationFilters),
    ...filled('due_dates', fields.dueDateFilters),
    ...(usesDueDates && { today }),
    ...filled('negate', negate),
    ...(advanced && { advanced }),
    ...(properties.length > 0 && { properties: Object.fromEntries(properties) }),
  }
}

const filled = <K extends keyof IssueTableFilters, T>(key: K, values: T[]) =>
  (values.length > 0 ? { [key]: values } : {}) as { [key in K]?: T[] }
