import {
  getIssueSurfaceViewStore,
  savedViewSurfaceKey,
  seedIssueSurfaceViewState,
} from '@quorvel/core/collections/issues/surface-view-stores.ts'
import { filteredBuiltinBaseline } from '@quorvel/core/issue-views/builtin-views.ts'
import { useActiveIssueView } from '@quorvel/core/issue-views/use-active-issue-view.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueViewStore } from '@quorvel/core/issues/stores/view-state.ts'
import { issueScopeKey } from '@quorvel/core/issues/surface/query-plan.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useLayoutEffect, useMemo } from 'react'
import { ViewBaselineProvider, ViewStoreProvider } from './context/view-store.tsx'
import { IssueSurfaceContent, type IssueSurfaceContentProps } from './issue-surface-content.tsx'
import { keepFixedFilters } from '../saved-views/keep-fixed-filters.ts'
import { scopeUnderView, viewScopeOf } from '../saved-views/view-scope.ts'

export interface IssueSurfaceProps extends IssueSurfaceContentProps {
  /** The key under which the view settings are stored while no saved view is open. Defaults to a key for the scope. */
  surfaceKey?: string
}

/** The content of every issue page. Stores the page's view settings and applies the open saved view. */
export function IssueSurface({ surfaceKey, batchToolbar = 'always', ...props }: IssueSurfaceProps) {
  const ws = useWorkspaceId()
  // Undefined until the list of views has loaded. Meanwhile the page uses its own settings.
  const { activeView: view } = useActiveIssueView(ws, viewScopeOf(props.scope))
  const scope = scopeUnderView(props.scope, view)
  const baseline = useMemo(() => filteredBuiltinBaseline(view), [view])
  const storeKey = view ? savedViewSurfaceKey(view.id) : (surfaceKey ?? issueScopeKey(props.scope))
  const store = useMemo(() => {
    if (view) seedIssueSurfaceViewState(view)
    const held = getIssueSurfaceViewStore(storeKey)
    if (baseline) keepFixedFilters(held, baseline)
    return held
  }, [storeKey, view, baseline])
  useLayoutEffect(() => {
    if (!baseline) return undefined
    keepFixedFilters(store, baseline)
    return store.subscribe(() => keepFixedFilters(store, baseline))
  }, [store, baseline])

  return (
    <ViewStoreProvider store={store} viewId={view?.id}>
      <ViewBaselineProvider baseline={baseline}>
        <IssueSurfaceContent
          key={`${ws}:${issueScopeKey(scope)}:${view ? `view:${view.id}` : 'default'}`}
          {...props}
          batchToolbar={batchToolbar}
          scope={scope}
        />
      </ViewBaselineProvider>
    </ViewStoreProvider>
  )
}

export interface IssueSurfaceWithStoreProps extends IssueSurfaceContentProps {
  store: IssueViewStore
  baseline: IssueViewBaseline | null
}

/** An issue page whose view settings are kept by the caller. It has no saved views. */
export function IssueSurfaceWithStore({ store, baseline, ...props }: IssueSurfaceWithStoreProps) {
  const ws = useWorkspaceId()
  return (
    <ViewStoreProvider store={store}>
      <ViewBaselineProvider baseline={baseline}>
        <IssueSurfaceContent key={ws} {...props} />
      </ViewBaselineProvider>
    </ViewStoreProvider>
  )
}
