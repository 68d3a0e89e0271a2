import type { QueryClient } from '@tanstack/react-query'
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

/**
 * Refetches what was received before the first connection was established, because later changes were missed. Requests
 * that are still running are left alone: their responses are newer than the connection.
 */
export function refetchOlderThanConnection(cache: QueryClient): void {
  const ws = getCurrentWsId()
  const keys = ws === null ? [] : families.flatMap(({ inWorkspace }) => inWorkspace?.(ws) ?? [])
  inRefreshBatch(cache, () => {
    for (const { queryKey, state } of keys.flatMap((key) => entriesUnder(cache, key)))
      if (state.dataUpdatedAt > 0 && state.fetchStatus === 'idle') refresh(cache, queryKey, { exact: true })
  })
}

const JUST_READ_MS = 5000
const followed = new WeakSet<QueryClient>()

/**
 * Refetches data after a new connection, because events may have been missed before it. Skipped if the page has just
 * started, because its data is still new.
 */
export function catchUpWithNewConnection(cache: QueryClient): void {
  const isFirst = !followed.has(cache)
  followed.add(cache)
  const entries = cache.getQueryCache().getAll()
  const isOld = entries.some(({ state }) => state.dataUpdatedAt > 0 && state.dataUpdatedAt < Date.now() - JUST_READ_MS)
  if (!isFirst || isOld) invalidateWorkspaceScopedQueries(cache)
}
