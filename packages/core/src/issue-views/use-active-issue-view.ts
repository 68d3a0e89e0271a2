import { useQuery } from '@tanstack/react-query'
import { useCallback } from 'react'
import type { IssueView } from '../api/endpoints/views.ts'
import { issueViewListOptions } from '../issues/queries/issue-views.ts'
import { type IssueViewScope, issueViewContainerKey, useActiveIssueViewStore } from '../paths/active-issue-view.ts'
import { filteredBuiltinView } from './builtin-views.ts'

export interface ActiveIssueView {
  containerKey: string
  activeViewId: string | null
  /** The open view. Null if none is open, and while the list of views is loading. */
  activeView: IssueView | null
  views: readonly IssueView[]
  viewsReady: boolean
  setActive: (viewId: string | null) => void
  /** Whether the open view was deleted or is no longer shared. The page should close it and tell the person. */
  missing: boolean
}

const noViews: readonly IssueView[] = []

/**
 * The open view of a page of issues, and all views that the page offers. Pass null for pages without views, such as
 * those of people and squads.
 */
export function useActiveIssueView(wsId: string, scope: IssueViewScope | null): ActiveIssueView {
  const containerKey = scope ? issueViewContainerKey(wsId, scope) : ''
  const activeViewId = useActiveIssueViewStore(({ active }) => active[containerKey] ?? null)
  const { data: views = noViews, isSuccess, isFetching } = useQuery(issueViewListOptions(wsId, scope))
  const builtin = scope?.scope_type === 'workspace' ? filteredBuiltinView(activeViewId) : null
  const activeView = builtin ?? views.find(({ id }) => id === activeViewId) ?? null
  const setActive = useCallback(
    (viewId: string | null) => {
      if (containerKey) useActiveIssueViewStore.getState().setActive(containerKey, viewId)
    },
    [containerKey],
  )
  return {
    containerKey,
    activeViewId,
    activeView,
    views,
    viewsReady: isSuccess,
    setActive,
    missing: activeViewId !== null && isSuccess && !isFetching && activeView === null,
  }
}
