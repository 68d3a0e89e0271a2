import {
  followSavedView,
  getIssueSurfaceViewStore,
  savedViewSurfaceKey,
} from '@quorvel/core/collections/issues/surface-view-stores.ts'
import { filteredBuiltinBaseline } from '@quorvel/core/issue-views/builtin-views.ts'
import { useActiveIssueView } from '@quorvel/core/issue-views/use-active-issue-view.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueViewStore } from '@quorvel/core/issues/stores/view-state.ts'
import { issueScopeKey } from '@quorvel/core/issues/surface/query-plan.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useLayoutEffect, useMemo, useState } from 'react'
import { ViewBaselineProvider, ViewStoreProvider } from './context/view-store.tsx'
import { IssueSurfaceContent, type IssueSurfaceContentProps } from './issue-surface-content.tsx'
import { keepFixedFilters } from '../saved-views/keep-fixed-filters.ts'
import { scopeUnderView, viewScopeOf } from '../saved-views/view-scope.ts'

export interface IssueSurfaceProps extends IssueSurfaceContentProps {
  /** The key under which the view settings are stored while no saved view is open. Defaults to a key for the scope. */
  surfaceKey?: string
}

/** The content of every issue page. Stores the page's view settings and applies the open saved view. */
export function IssueSurface({ surfaceKey, ...props }: IssueSurfaceProps) {
  const ws = useWorkspaceId()
  // Undefined until the list of views has loaded. Meanwhile the page uses its own settings.
  const { activeView } = useActiveIssueView(ws, viewScopeOf(props.scope))
  const storeKey = activeView ? savedViewSurfaceKey(activeView.id) : (surfaceKey ?? issueScopeKey(props.scope))
  return <StoredSurface key={`${ws}:${storeKey}`} {...props} storeKey={storeKey} view={activeView} />
}

interface StoredSurfaceProps extends IssueSurfaceContentProps {
  storeKey: string
  view: ReturnType<typeof useActiveIssueView>['activeView']
}

function StoredSurface({ storeKey, view, batchToolbar = 'always', ...props }: StoredSurfaceProps) {
  const ws = useWorkspaceId()
  const scope = scopeUnderView(props.scope, view)
  const baseline = useMemo(() => filteredBuiltinBaseline(view), [view])
  const [store] = useState(() => {
    if (view) followSavedView(view) // so that the first frame has the view's settings
    const held = getIssueSurfaceViewStore(storeKey)
    if (baseline) keepFixedFilters(held, baseline)
    return held
  })
  useLayoutEffect(() => {
    if (view) followSavedView(view)
  }, [view])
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
