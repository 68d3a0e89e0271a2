import { notifyManager, useQueryClient, type Query } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'
import { api } from '../api/client.ts'
import { inRefreshBatch, refresh } from '../cache/entries.ts'
import { hashQueryKey } from '../cache/hash-query-key.ts'
import { forgetLocalSearchIndex } from '../search/local-index.ts'
import type { MemberRole } from '../types/workspace.ts'
import type { WSClient } from './ws-client.ts'
import { workspaceKeys } from '../workspace/keys.ts'

export const GUEST_REFRESH_MS = 30_000

/**
 * While no events arrive, refetches the data at an interval and when the window gets the focus. Guests have no connection, and some
 * proxies don't let WebSockets through.
 */
export function useRefreshWithoutEvents(client: WSClient | null, isSignedIn: boolean): void {
  const cache = useQueryClient()
  useEffect(() => {
    if (!isSignedIn) return undefined
    // A short interruption needs no refresh, because a new connection refetches everything anyway.
    let hasEvents = client !== null
    const refreshAll = async () => {
      if (hasEvents) return
      // If the server is down, this is the only request.
      await api.getMe()
      // Queries without observers are only marked as stale, and refetched when they are used.
      inRefreshBatch(cache, () => refresh(cache, []))
    }
    const listener = () => void refreshAll().catch(() => {})
    const timer = setInterval(() => {
      hasEvents = client?.getStatus() === 'connected'
      listener()
    }, GUEST_REFRESH_MS)
    window.addEventListener('focus', listener)
    return () => {
      clearInterval(timer)
      window.removeEventListener('focus', listener)
    }
  }, [cache, client, isSignedIn])
}

/** Clears the cache when a member is made a guest, who must not find what other guests can't see. */
export function useClearedCacheOfGuest(ws: string | null, role: MemberRole | null): void {
  const cache = useQueryClient()
  const previous = useRef({ ws, role })
  useEffect(() => {
    const before = previous.current
    previous.current = { ws, role }
    if (!ws || role !== 'guest' || before.ws !== ws || before.role === null || before.role === 'guest') return
    forgetLocalSearchIndex(ws)
    // The list of members stays, because it tells the role.
    const kept = [workspaceKeys.list(), workspaceKeys.members(ws)].map(hashQueryKey)
    const forgotten = { predicate: ({ queryHash }: Query) => !kept.includes(queryHash) }
    notifyManager.batch(() => {
      for (const query of cache.getQueryCache().findAll(forgotten)) {
        // `reset()` would restore the query's initial data, which the guest may no longer see.
        query.setOptions({ ...query.options, initialData: undefined })
        query.setState({ data: undefined, dataUpdatedAt: 0, status: 'pending' })
      }
    })
    void cache.refetchQueries({ ...forgotten, type: 'active' })
  }, [cache, ws, role])
}
