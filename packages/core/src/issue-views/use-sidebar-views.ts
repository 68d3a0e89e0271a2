import { type QueryClient, useQuery, useQueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { IssueViewPreference, IssueView } from '../api/endpoints/views.ts'
import type { Pin } from '../types/workspace.ts'
import { useUpdateIssueViewPreference } from '../issues/mutations/view-preference.ts'
import { issueViewEverywhereOptions, issueViewPreferenceOptions } from '../issues/queries/issue-views.ts'
import { readTexts } from '../issues/filters/filter-fields.ts'
import { pinListOptions } from '../pins/pin-data.ts'
import {
  defaultSidebarViewOrder,
  migrateSidebarViewOrder,
  reorderSidebarViewOrder,
  resolveSidebarViewItems,
  type StarredView,
} from './starred-views.ts'

const SIDEBAR_VIEWS_SCOPE = { scope_type: 'sidebar_views' }

export interface SidebarViews {
  /** In the person's own order. */
  items: StarredView[]
  viewsPending: boolean
  isStarred: (id: string) => boolean
  star: (id: string) => void
  unstar: (id: string) => void
  /** Expects the ids of all rows in their new order. */
  reorder: (visibleIds: readonly string[]) => void
}

const storedOrder = (preference: IssueViewPreference | undefined): string[] | undefined =>
  preference?.updated_at ? migrateSidebarViewOrder(readTexts(preference.prefs['order']) ?? []) : undefined

const orderOf = (
  preference: IssueViewPreference | undefined,
  views: readonly IssueView[] = [],
  pins: readonly Pin[] = [],
  userId: string | undefined,
): string[] =>
  storedOrder(preference) ??
  defaultSidebarViewOrder(
    views,
    userId,
    pins.filter(({ item_type }) => item_type === 'view').map(({ item_id }) => item_id),
  )

/** The views in the sidebar. Their order is stored on the server as one document, from the first change on. */
export function useSidebarViews(wsId: string, userId: string | undefined): SidebarViews {
  const cache = useQueryClient()
  const save = useUpdateIssueViewPreference(wsId, SIDEBAR_VIEWS_SCOPE)
  const { data: preference } = useQuery(issueViewPreferenceOptions(wsId, SIDEBAR_VIEWS_SCOPE))
  const { data: views, isPending: viewsPending } = useQuery(issueViewEverywhereOptions(wsId))
  const { data: pins } = useQuery(pinListOptions(wsId, userId ?? ''))

  return useMemo(() => {
    const order = orderOf(preference, views, pins, userId)
    // Reads the order from the cache instead of the rendered one, because the change may be applied after a request.
    const change = (next: (order: string[]) => string[] | undefined) => {
      const current = currentOrder(cache, wsId, userId)
      const changed = current && next(current)
      if (changed) save({ hidden: [], order: changed })
    }
    return {
      items: resolveSidebarViewItems(order, views ?? []),
      viewsPending,
      isStarred: (id) => order.includes(id),
      star: (id) => change((current) => (current.includes(id) ? undefined : [...current, id])),
      unstar: (id) => change((current) => current.filter((other) => other !== id)),
      reorder: (visibleIds) => change((current) => reorderSidebarViewOrder(current, visibleIds)),
    }
  }, [cache, wsId, userId, save, preference, views, viewsPending, pins])
}

/**
 * The current order of the sidebar's views. Undefined until everything that determines it has loaded, because saving an
 * incomplete order would lose views.
 */
function currentOrder(cache: QueryClient, wsId: string, userId: string | undefined): string[] | undefined {
  const preference = cache.getQueryData(issueViewPreferenceOptions(wsId, SIDEBAR_VIEWS_SCOPE).queryKey)
  const views = cache.getQueryData(issueViewEverywhereOptions(wsId).queryKey)
  const pins = cache.getQueryData(pinListOptions(wsId, userId ?? '').queryKey)
  const isReady = preference && (storedOrder(preference) || (views && (!userId || pins)))
  return isReady ? orderOf(preference, views, pins, userId) : undefined
}
