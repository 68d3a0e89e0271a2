import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { entriesUnder } from './entries-under.ts'
import { inRefreshBatch, refresh } from './entries.ts'

/**
 * Refreshes, and resolves once all refetches have finished. It also resolves after a failed one: the query holds the
 * error.
 */
export async function refreshAndWait(client: QueryClient, families: readonly QueryKey[]): Promise<void> {
  inRefreshBatch(client, () => families.forEach((family) => refresh(client, family)), { atOnce: true })
  // A fetch that was already running is followed by another one.
  for (let reads = 0; reads < 2; reads++) {
    const entries = families.flatMap((family) => entriesUnder(client, family))
    const running = entries.flatMap(({ state, promise }) => (state.fetchStatus === 'fetching' && promise) || [])
    await Promise.allSettled(running)
  }
}
