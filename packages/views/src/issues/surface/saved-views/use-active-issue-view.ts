import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import { issueViewEverywhereOptions } from '@quorvel/core/issues/queries/issue-views.ts'
import type { IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import {
  issueViewContainerKey,
  MY_VIEW_SCOPE,
  useActiveIssueViewStore,
  WORKSPACE_VIEW_SCOPE,
  type IssueViewScope,
} from '@quorvel/core/paths/active-issue-view.ts'
import { useQuery } from '@tanstack/react-query'

export interface ActiveIssueView {
  view: IssueView | null
  /** It was deleted, or is not shared any more. */
  missing: boolean
  isPending: boolean
}

/** The saved view that a page shows. Pages of people and teams have none. */
export function useActiveIssueView(ws: string, scope: IssueViewScope | null): ActiveIssueView {
  const id = useActiveIssueViewStore(({ active }) => (scope && active[issueViewContainerKey(ws, scope)]) || null)
  const { data: views, isPending } = useQuery(issueViewEverywhereOptions(id === null ? '' : ws))
  const view = (id !== null && views?.find((listed) => listed.id === id)) || null
  return { view, missing: id !== null && views !== undefined && !view, isPending: id !== null && isPending }
}

export function viewScopeOf(scope: IssueSurfaceScope): IssueViewScope | null {
  if (scope.type === 'workspace') return WORKSPACE_VIEW_SCOPE
  if (scope.type === 'my') return MY_VIEW_SCOPE
  return scope.type === 'project' ? { scope_type: 'project', scope_id: scope.projectId } : null
}

/** The page's scope, narrowed as the open view has it. */
export function scopeUnderView(scope: IssueSurfaceScope, view: IssueView | null): IssueSurfaceScope {
  if (!view) return scope
  const { scope_variant: variant } = view
  if (scope.type === 'workspace' || scope.type === 'project')
    return { ...scope, actorKind: variant === 'members' || variant === 'agents' ? variant : 'all' }
  if (scope.type !== 'my') return scope
  const relation = variant === 'assigned' || variant === 'created' || variant === 'involved' ? variant : 'all'
  return { ...scope, relation }
}

// placeholder: the built-in views that are defined by filters, such as what agents work on
export const filteredBuiltinBaseline = (_view: IssueView | null): IssueViewBaseline | null => null
