import { createContext, use } from 'react'

/** Loads what a page needs before its link is followed. */
export interface RouteDataPrefetcher {
  prefetch(href: string, trigger: 'hover' | 'focus'): void
  cancel(): void
}

/** Filled by the frame around a workspace's screens; links elsewhere load nothing ahead. */
export const RouteDataPrefetchContext = createContext<RouteDataPrefetcher | null>(null)

export const useRouteDataPrefetch = (): RouteDataPrefetcher | null => use(RouteDataPrefetchContext)
