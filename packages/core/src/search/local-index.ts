import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { api } from '../api/client.ts'
import type { WSClient } from '../realtime/ws-client.ts'
import { workspaceListOptions } from '../workspace/workspace-list.ts'
import { LocalSearchIndexClient } from './worker/local-search-index-client.ts'
import { startSearchIndexWorker } from './worker/start-search-index-worker.ts'

let client: LocalSearchIndexClient | undefined

/** The page's own search index. */
export function getLocalSearchIndex(): LocalSearchIndexClient {
  client ??= new LocalSearchIndexClient(() => api, startSearchIndexWorker)
  return client
}

/** Whether the page's own index can answer searches of the current workspace. */
export const isLocalSearchReady = (): boolean => client?.isServing() ?? false

/** Destroys every local copy of a workspace that the user has lost. */
export function forgetLocalSearchIndex(ws: string): void {
  void getLocalSearchIndex().forget(ws)
}

/** The records that a search can find. */
const SEARCH_INDEX_EVENTS = /^(?:issue|comment|project):/

/** Has the index follow the workspace that the window shows, and catch up on its events. */
export function useLocalSearchIndexSync(
  wsClient: WSClient | null,
  userId: string | null,
  workspaceId: string | null,
  workspaceSlug: string | null,
): void {
  useEffect(() => {
    if (!userId || !workspaceId || !workspaceSlug) return undefined
    getLocalSearchIndex().attach({ userId, workspaceId, workspaceSlug })
    return () => getLocalSearchIndex().detach()
  }, [userId, workspaceId, workspaceSlug])

  const { data: workspaces } = useQuery({ ...workspaceListOptions(), enabled: userId !== null })
  useEffect(() => {
    if (!userId || !workspaces) return
    void getLocalSearchIndex().prune(
      userId,
      workspaces.map(({ id }) => id),
    )
  }, [userId, workspaces])

  useEffect(() => {
    if (!wsClient) return undefined
    const poke = () => getLocalSearchIndex().poke()
    const endEvents = wsClient.onAny(({ type }) => {
      if (SEARCH_INDEX_EVENTS.test(type)) poke()
    })
    const endReconnects = wsClient.onReconnect(poke)
    return () => {
      endEvents()
      endReconnects()
    }
  }, [wsClient])

  useEffect(() => {
    const onVisibilityChange = () => {
      if (document.visibilityState === 'visible') getLocalSearchIndex().poke()
    }
    document.addEventListener('visibilitychange', onVisibilityChange)
    return () => document.removeEventListener('visibilitychange', onVisibilityChange)
  }, [])
}
