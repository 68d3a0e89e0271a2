import type { QueryClient } from '@tanstack/react-query'
import { refresh } from '../../cache/entries.ts'
import { issueWriteMutationKey } from '../../issues/keys.ts'
import { inboxKeys, inboxWriteMutationKey } from '../keys.ts'

const owed = new WeakMap<QueryClient, Set<string>>()

const isWriting = (cache: QueryClient, ws: string) =>
  [issueWriteMutationKey, inboxWriteMutationKey].some(
    (keyOf) => cache.isMutating({ mutationKey: keyOf(ws), exact: true }) > 0,
  )

/** The workspaces whose notifications must be refetched once no write is running. */
function owedInboxRereads(cache: QueryClient): Set<string> {
  const known = owed.get(cache)
  if (known) return known
  const made = new Set<string>()
  owed.set(cache, made)
  cache.getMutationCache().subscribe((event) => {
    if (event.type !== 'updated' || (event.action.type !== 'success' && event.action.type !== 'error')) return
    for (const ws of made) {
      if (isWriting(cache, ws)) continue
      made.delete(ws)
      onInboxInvalidate(cache, ws)
    }
  })
  return made
}

/**
 * Refetches the notifications as soon as no write of notifications or issues is running. A response during a write
 * could be from before it, and a row that was just archived would reappear for a moment.
 */
export function onInboxInvalidate(cache: QueryClient, ws: string): void {
  if (isWriting(cache, ws)) owedInboxRereads(cache).add(ws)
  else refresh(cache, inboxKeys.all(ws))
}
