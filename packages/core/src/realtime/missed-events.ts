import type { QueryClient } from '@tanstack/react-query'
import { inRefreshBatch, refresh } from '../cache/entries.ts'
import { getCurrentWsId } from '../platform/workspace-identity.ts'
import { families } from './families.ts'

/** Refreshes every record that an event may have changed unseen. */
export function invalidateWorkspaceScopedQueries(cache: QueryClient): void {
  const ws = getCurrentWsId()
  inRefreshBatch(cache, () => {
    for (const { inWorkspace, everywhere } of families)
      for (const key of [...((ws && inWorkspace?.(ws)) || []), ...(everywhere ?? [])]) refresh(cache, key)
  })
}

const JUST_READ_MS = 5000
const followed = new WeakSet<QueryClient>()

/** Events may have been missed before a new connection. Only a page that is just starting would ask for everything twice. */
export function catchUpWithNewConnection(cache: QueryClient): void {
  const isFirst = !followed.has(cache)
  followed.add(cache)
  const entries = cache.getQueryCache().getAll()
  const isOld = entries.some(({ state }) => state.dataUpdatedAt > 0 && state.dataUpdatedAt < Date.now() - JUST_READ_MS)
  if (!isFirst || isOld) invalidateWorkspaceScopedQueries(cache)
}
