import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import type { IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import { type IssueViewScope, MY_VIEW_SCOPE, WORKSPACE_SCOPE } from '@quorvel/core/paths/active-issue-view.ts'

/** Returns the scope whose saved views a page offers. Null for the pages of people and squads, which have none. */
export function viewScopeOf(scope: IssueSurfaceScope): IssueViewScope | null {
  if (scope.type === 'workspace') return WORKSPACE_SCOPE
  if (scope.type === 'my') return MY_VIEW_SCOPE
  return scope.type === 'project' ? { scope_type: 'project', scope_id: scope.projectId } : null
}

/** Returns the scope variant that keeps the page's scope when the page is saved as a view. */
export function scopeVariantOf(scope: IssueSurfaceScope): string | null {
  const variant = scope.type === 'my' ? scope.relation : 'actorKind' in scope ? scope.actorKind : undefined
  return variant === undefined || variant === 'all' ? null : variant
}

/** The scope variants that a saved view of the page can have. "all" stands for none. */
export const viewVariantsOf = ({ type }: IssueSurfaceScope): readonly string[] =>
  type === 'my' ? ['all', 'assigned', 'created', 'involved'] : ['all', 'members', 'agents']

/** Returns the page's scope, narrowed to the scope variant of the open view. */
export function scopeUnderView(scope: IssueSurfaceScope, view: IssueView | null): IssueSurfaceScope {
  if (!view) return scope
  const { scope_variant: variant } = view
  if (scope.type === 'workspace' || scope.type === 'project')
    return { ...scope, actorKind: variant === 'members' || variant === 'agents' ? variant : 'all' }
  if (scope.type !== 'my') return scope
  const relation = variant === 'assigned' || variant === 'created' || variant === 'involved' ? variant : 'all'
  return { ...scope, relation }
}
