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

/** Nothing has been cached for long: the page is starting, and would only ask for everything twice. */
export const isFreshlyRead = (cache: QueryClient): boolean =>
  cache
    .getQueryCache()
    .getAll()
    .every(({ state }) => state.dataUpdatedAt === 0 || state.dataUpdatedAt > Date.now() - JUST_READ_MS)
