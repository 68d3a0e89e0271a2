import { useEffect, useMemo, useState, useSyncExternalStore, type ReactNode } from 'react'
import { useStore } from 'zustand'
import type { AuthStore } from '../auth/auth-store.ts'
import { readDataOwner } from '../auth/client-session-data.ts'
import { createLogger } from '../logger.ts'
import { readSessionToken } from '../platform/session-token.ts'
import { getCurrentSlug, getCurrentWsId, subscribeToCurrentSlug } from '../platform/workspace-identity.ts'
import { useLocalSearchIndexSync } from '../search/local-index.ts'
import type { ClientIdentity, StorageAdapter } from '../types/client.ts'
import { useGitHubConnectionStore } from '../source-control/github-connection-store.ts'
import { useCurrentMember } from '../workspace/members.ts'
import { collabUrlFromWsUrl } from './collab-url.ts'
import { useClearedGuestCache } from './guest-cache.ts'
import { useRefreshWithoutEvents } from './refresh-without-events.ts'
import { useRealtimeSync, type OnToast } from './sync.ts'
import { WSClient } from './ws-client.ts'
import { withoutClient, WSContext, type WSContextValue } from './ws-context.ts'

interface WSProviderProps {
  wsUrl: string
  authStore: AuthStore
  storage: StorageAdapter
  cookieAuth?: boolean
  identity?: ClientIdentity
  onToast?: OnToast | undefined
  children: ReactNode
}

/** Keeps a connection for the signed-in user and the current workspace, and updates the cache from its events. */
export function WSProvider({
  wsUrl,
  authStore,
  storage,
  cookieAuth = false,
  identity,
  onToast,
  children,
}: WSProviderProps) {
  // Selects only the id, so that saving another field of the user doesn't reconnect.
  const userId = useStore(authStore, ({ user }) => user?.id ?? null)
  // Assumes the last user while the session is being checked, to connect early. What is loaded before the connection must
  // be refetched afterwards.
  const expectedUserId = useStore(authStore, ({ user, status }) =>
    status === 'authenticating' ? readDataOwner(storage) : (user?.id ?? null),
  )
  const slug = useSyncExternalStore(subscribeToCurrentSlug, getCurrentSlug)
  const ws = useSyncExternalStore(subscribeToCurrentSlug, getCurrentWsId)
  const { role } = useCurrentMember(ws)
  const isGuest = role === 'guest'
  const [client, setClient] = useState<WSClient | null>(null)
  const { platform, version, os } = identity ?? {}

  useEffect(() => {
    const getToken = cookieAuth ? undefined : () => readSessionToken(storage)
    if (!expectedUserId || !slug || isGuest || getToken?.() === null) return undefined
    const next = new WSClient(wsUrl, {
      logger: createLogger('ws'),
      cookieAuth,
      identity: { platform, version, os },
      getToken,
    })
    next.setAuth(getToken?.() ?? null, slug)
    setClient(next)
    next.connect()
    // After sleep or a change of network, the browser can take minutes to notice that the old connection is dead.
    const reconnect = () => next.reconnect()
    window.addEventListener('online', reconnect)
    return () => {
      window.removeEventListener('online', reconnect)
      next.disconnect()
      setClient(null)
    }
  }, [expectedUserId, slug, isGuest, wsUrl, storage, cookieAuth, platform, version, os])

  useEffect(() => (userId ? () => useGitHubConnectionStore.getState().reset() : undefined), [userId])
  useClearedGuestCache(ws, role)
  useRefreshWithoutEvents(client, userId !== null)
  useRealtimeSync(client, expectedUserId, onToast)
  useLocalSearchIndexSync(client, userId, ws, slug)

  const collabUrl = useMemo(() => collabUrlFromWsUrl(wsUrl), [wsUrl])
  const context = useMemo<WSContextValue>(
    () => ({
      collabUrl,
      ...(client
        ? {
            subscribe: (type, handler) => client.on(type, handler),
            onReconnect: (callback) => client.onReconnect(callback),
            subscribeStatus: (listener) => client.onStatusChange(listener),
            getStatus: () => client.getStatus(),
          }
        : withoutClient),
    }),
    [client, collabUrl],
  )
  return <WSContext value={context}>{children}</WSContext>
}
