import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { api } from '../api/client.ts'
import type { WSClient } from '../realtime/ws-client.ts'
import type { Issue } from '../types/issue.ts'
import { workspaceListOptions } from '../workspace/workspace-list.ts'
import { LocalSearchIndexClient } from './worker/local-search-index-client.ts'
import { startSearchIndexWorker } from './worker/start-search-index-worker.ts'

let client: LocalSearchIndexClient | undefined

/** Returns the page's local search index. */
export function getLocalSearchIndex(): LocalSearchIndexClient {
  client ??= new LocalSearchIndexClient(() => api, startSearchIndexWorker)
  return client
}

/** Whether the local index can answer searches in the current workspace. */
export const isLocalSearchReady = (): boolean => client?.isServing() ?? false

let issuePrefix: string | undefined

/** Updates the identifier of an indexed issue, because a new issue prefix of the workspace changes no record. */
export const withCurrentIdentifier = <Found extends Pick<Issue, 'identifier' | 'number'>>(issue: Found): Found =>
  issuePrefix ? { ...issue, identifier: `${issuePrefix}-${issue.number}` } : issue

/** Deletes the local index of a workspace to which the user has lost access. */
export function forgetLocalSearchIndex(ws: string): void {
  void getLocalSearchIndex().forget(ws)
}

/** Events for searchable records. */
const SEARCH_INDEX_EVENTS = /^(?:issue|comment|project):/

/** Switches the index to the current workspace, and updates it on realtime events. */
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
    issuePrefix = workspaces?.find(({ id }) => id === workspaceId)?.issue_prefix
  }, [workspaces, workspaceId])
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
