import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { entriesUnder } from './entries-under.ts'
import { inRefreshBatch, refresh } from './entries.ts'

/**
 * `refresh` for whoever goes on only once the screen shows what is new. Resolves when nothing of it is being read any more, also if a
 * read failed: its entry holds the error.
 */
export async function refreshAndWait(client: QueryClient, families: readonly QueryKey[]): Promise<void> {
  inRefreshBatch(client, () => families.forEach((family) => refresh(client, family)), { atOnce: true })
  // A read that was running already is followed by one more.
  for (let reads = 0; reads < 2; reads++) {
    const entries = families.flatMap((family) => entriesUnder(client, family))
    const running = entries.flatMap(({ state, promise }) => (state.fetchStatus === 'fetching' && promise) || [])
    await Promise.allSettled(running)
  }
}
