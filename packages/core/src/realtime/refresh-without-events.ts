import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { api } from '../api/client.ts'
import { invalidateWorkspaceScopedQueries } from './missed-events.ts'
import type { WSClient } from './ws-client.ts'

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
    const refreshAll = () => {
      if (hasEvents) return
      // If the server is down, this is the only request.
      api.getMe().then(
        () => invalidateWorkspaceScopedQueries(cache),
        () => {},
      )
    }
    const timer = setInterval(() => {
      hasEvents = client?.getStatus() === 'connected'
      refreshAll()
    }, GUEST_REFRESH_MS)
    window.addEventListener('focus', refreshAll)
    return () => {
      clearInterval(timer)
      window.removeEventListener('focus', refreshAll)
    }
  }, [cache, client, isSignedIn])
}
