import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { wordlessFailure } from '../api/wordless-failure.ts'
import { entriesUnder } from '../cache/entries-under.ts'
import { inRefreshBatch, refresh } from '../cache/entries.ts'
import { getCurrentWsId } from '../platform/workspace-identity.ts'
import { families } from './families.ts'

/**
 * Refetches all data that a missed event may have changed, and all queries that failed because the server couldn't be
 * reached or gave no usable response.
 */
export function invalidateWorkspaceScopedQueries(cache: QueryClient): void {
  const ws = getCurrentWsId()
  inRefreshBatch(cache, () => {
    for (const { inWorkspace, everywhere } of families)
      for (const key of [...((ws && inWorkspace?.(ws)) || []), ...(everywhere ?? [])]) refresh(cache, key)
    // Failed queries are searched separately, because some, such as those for files and usage, belong to no event
    // family.
    for (const { queryKey, state } of cache.getQueryCache().getAll())
      if (wordlessFailure(state.error)) refresh(cache, queryKey, { exact: true })
  })
}

const followed = new WeakSet<QueryClient>()

/** Refetches the data of a workspace to which the window has returned, because events were missed in the meantime. */
export function catchUpWithNewConnection(cache: QueryClient): void {
  if (followed.has(cache)) invalidateWorkspaceScopedQueries(cache)
  followed.add(cache)
}

const JUST_READ_MS = 5000

/**
 * Refetches what was received before the first connection was established, because later changes were missed. Requests
 * that are still running are left alone: their responses are newer than the connection.
 */
export function refetchOlderThanConnection(cache: QueryClient): void {
  const ws = getCurrentWsId()
  const refetch = (keys: QueryKey[], age: number) => {
    for (const { queryKey, state } of keys.flatMap((key) => entriesUnder(cache, key)))
      if (state.dataUpdatedAt > 0 && state.dataUpdatedAt <= Date.now() - age && state.fetchStatus === 'idle')
        refresh(cache, queryKey, { exact: true })
  }
  inRefreshBatch(cache, () => {
    for (const { inWorkspace, everywhere } of families) {
      if (ws && inWorkspace) refetch(inWorkspace(ws), 0)
      // The list of workspaces is always received before the connection, because the connection needs a workspace.
      if (everywhere) refetch(everywhere, JUST_READ_MS)
    }
  })
}
