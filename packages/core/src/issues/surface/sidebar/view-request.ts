import type { IssueView } from '../../../api/endpoints/views.ts'
import type { IssueTableScope } from '../../../types/issue-table.ts'
import { getActiveFilterCount } from '../../filters/active-filter-count.ts'
import { emptyFilterFields, readFilterFields } from '../../filters/filter-fields.ts'
import { mergeViewStatePersisted } from '../../stores/stored-view-state.ts'
import { defaultViewState } from '../../stores/view-state.ts'
import { assigneeTypesFilter } from '../query-plan.ts'
import { issueTableFilters, viewTableSort, sortedIds } from '../table-query.ts'
import type { SidebarRequest } from './row-requests.ts'

type ViewScope = Partial<Pick<IssueView, 'scope_type' | 'scope_id' | 'scope_variant'>>
type StoredView = ViewScope & Partial<Pick<IssueView, 'query' | 'display'>>

const MY_RELATIONS = ['assigned', 'created', 'involved', 'any'] as const

/** Converts a saved view's scope to that of a table query. Null if this version doesn't support it. */
export function viewTableScope({ scope_type, scope_id, scope_variant }: ViewScope): IssueTableScope | null {
  const kind = scope_variant === 'members' || scope_variant === 'agents' ? scope_variant : 'all'
  switch (scope_type ?? 'workspace') {
    case 'workspace':
      return { kind: 'workspace', ...assigneeTypesFilter(kind) }
    case 'project':
      return scope_id ? { kind: 'project', project_id: scope_id, ...assigneeTypesFilter(kind) } : null
    case 'my': {
      const relation = MY_RELATIONS.find((known) => known === (scope_variant ?? 'any'))
      return relation ? { kind: 'my', relation } : null
    }
    default:
      return null
  }
}

/**
 * The request for a saved view's row in the work panel. Lists the same issues as the view's own page when it is first
 * opened.
 */
export function viewSidebarRequest(
  view: StoredView,
  today: string,
  unreadIssueIds: Iterable<string> = [],
): SidebarRequest | null {
  const scope = viewTableScope(view)
  if (!scope) return null
  const state = mergeViewStatePersisted({ ...view.query, ...view.display }, defaultViewState())
  return {
    table: {
      scope,
      filters: {
        ...issueTableFilters(state, scope, today),
        ...(state.agentRunningFilter && { working_only: true }),
        ...(state.agentIdleFilter && { idle_only: true }),
        ...(state.unreadFilter && { unread_issue_ids: sortedIds(unreadIssueIds) }),
        include_sub_issues: state.showSubIssues,
      },
      sort: viewTableSort(state),
    },
  }
}

/** Whether the request must wait until the viewer's unread issues have loaded. */
export const viewSidebarNeedsUnread = ({ query }: Pick<StoredView, 'query'>): boolean =>
  readFilterFields(query, emptyFilterFields()).unreadFilter

/** The number of filters in a saved view. */
export const issueViewFilterCount = (query: unknown): number =>
  getActiveFilterCount(readFilterFields(query, emptyFilterFields()))
