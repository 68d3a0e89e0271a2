import type { IssueView } from '../api/endpoints/views.ts'
import { baselineFromQuery, type IssueViewBaseline } from '../issues/filters/view-baseline.ts'

/** The built-in views in display order. "all_issues" is the workspace's issues page itself. */
export const BUILTIN_VIEW_KEYS = ['all_issues', 'my_work', 'working', 'subscribed'] as const
export type BuiltinViewKey = (typeof BUILTIN_VIEW_KEYS)[number]
export type FilteredBuiltinViewKey = Exclude<BuiltinViewKey, 'all_issues'>

const fixedView = (id: FilteredBuiltinViewKey, query: IssueView['query']): IssueView => ({
  id,
  name: '',
  scope_type: 'workspace',
  scope_id: null,
  scope_variant: null,
  visibility: 'workspace',
  owner_id: '',
  definition_version: 1,
  query,
  display: {},
  revision: 0,
})

/** Built-in views that show the workspace's issues page with a fixed filter. */
export const FILTERED_BUILTIN_VIEWS: Record<FilteredBuiltinViewKey, IssueView> = {
  my_work: fixedView('my_work', { relationFilters: ['assigned', 'my_agents'] }),
  working: fixedView('working', { agentRunningFilter: true }),
  subscribed: fixedView('subscribed', { relationFilters: ['subscribed'] }),
}

export const filteredBuiltinView = (id: string | null): IssueView | null =>
  id !== null && Object.hasOwn(FILTERED_BUILTIN_VIEWS, id) ? FILTERED_BUILTIN_VIEWS[id as FilteredBuiltinViewKey] : null

/** The fixed filters of an open built-in view. Null for saved views, which have none. */
export function filteredBuiltinBaseline(view: Pick<IssueView, 'id'> | null): IssueViewBaseline | null {
  const builtin = filteredBuiltinView(view?.id ?? null)
  return builtin && baselineFromQuery(builtin.query)
}

// The server stores these ids in each person's list of starred views, so their format must never change.
export const builtinViewItemId = (key: BuiltinViewKey): string => `builtin:${key}`
export const savedViewItemId = (viewId: string): string => `view:${viewId}`
