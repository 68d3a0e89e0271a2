import { createContext, use } from 'react'

/** Prefetches a page's data before its link is clicked. */
export interface RouteDataPrefetcher {
  prefetch(href: string, trigger: 'hover' | 'focus' | 'start'): void
  cancel(): void
}

/** Provided by the workspace frame. Links outside it prefetch nothing. */
export const RouteDataPrefetchContext = createContext<RouteDataPrefetcher | null>(null)

export const useRouteDataPrefetch = (): RouteDataPrefetcher | null => use(RouteDataPrefetchContext)
