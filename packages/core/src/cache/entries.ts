import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { entriesUnder } from './entries-under.ts'
import { hashQueryKey } from './hash-query-key.ts'
import { rereadsOf } from './rereads.ts'

/**
 * All writes and refetches of cached records. Entries never expire, so a lost stale mark leaves a list wrong for good:
 * use these functions, not the query client's own setters.
 */

/** The cached data of a key. Called for every event, and several times faster than `getQueryData`. */
export const readEntry = (client: QueryClient, key: QueryKey): unknown =>
  client.getQueryCache().get(hashQueryKey(key))?.state.data

type Change<T> = (held: T | undefined) => T | undefined

/** Updates cached data and keeps its stale mark, which `setQueryData` would clear. Writes nothing for `undefined`. */
export function writeEntry<T>(client: QueryClient, key: QueryKey, next: T | Change<T>): void {
  const query = client.getQueryCache().get<T>(hashQueryKey(key))
  if (!query) {
    client.setQueryData<T>(key, next)
    return
  }
  const { data: held, isInvalidated } = query.state
  const data = typeof next === 'function' ? (next as Change<T>)(held) : next
  if (data === undefined) return
  query.setData(data, { manual: true })
  if (isInvalidated) query.invalidate()
}

interface Family {
  queryKey: QueryKey
  /** Selects entries of the family. Pass the same function each time, so that a batch can merge its refreshes. */
  only?: (key: QueryKey) => boolean
}

interface Collected {
  families: Map<Family['only'], Map<string, Family>>
  /** Query hashes of single entries. */
  entries: Set<string>
}
const batches = new WeakMap<QueryClient, Collected>()

type RefreshOptions = { exact?: boolean; only?: Family['only'] }

/**
 * Refetches a family's mounted queries and marks the others stale, immediately when called alone. Inside
 * `inRefreshBatch` it runs once for the batch, and refetches each entry at most once a second.
 */
export function refresh(client: QueryClient, queryKey: QueryKey, { exact = false, only }: RefreshOptions = {}): void {
  const hash = hashQueryKey(queryKey)
  const batch = batches.get(client)
  if (!batch) refreshNow(client, exact ? [] : [{ queryKey, only }], exact ? [hash] : [], false)
  else if (exact) batch.entries.add(hash)
  else {
    const alike = batch.families.get(only) ?? new Map<string, Family>()
    batch.families.set(only, alike.set(hash, { queryKey, only }))
  }
}

function refreshNow(client: QueryClient, families: Family[], entries: Iterable<string>, isPatient: boolean): void {
  const cache = client.getQueryCache()
  const found = new Set([...entries].flatMap((hash) => cache.get(hash) ?? []))
  for (const { queryKey, only } of families)
    for (const query of entriesUnder(client, queryKey)) if (!only || only(query.queryKey)) found.add(query)
  for (const query of found) rereadsOf(client).read(query, isPatient)
}

/**
 * Runs work that may refresh the same families many times, and refreshes each of them once at the end. Changes made in
 * this window skip the limit of one refetch a second.
 */
export function inRefreshBatch<T>(client: QueryClient, work: () => T, { atOnce = false } = {}): T {
  if (batches.has(client)) return work()
  const batch: Collected = { families: new Map(), entries: new Set() }
  batches.set(client, batch)
  try {
    return work()
  } finally {
    batches.delete(client)
    const families = [...batch.families.values()].flatMap((alike) => [...alike.values()])
    refreshNow(client, families, batch.entries, !atOnce)
  }
}

/**
 * Limits refetches caused by other people's changes to one every ten seconds, until the returned function is called.
 */
export const holdRereads = (client: QueryClient): (() => void) => rereadsOf(client).hold()

/**
 * For a deleted record: its screens get this error, and nothing refetches it until somebody opens it again.
 */
export function endEntry(client: QueryClient, key: QueryKey, error: Error): void {
  const query = client.getQueryCache().get(hashQueryKey(key))
  if (query?.isActive()) rereadsOf(client).end(query, error)
  else if (query) client.getQueryCache().remove(query)
}

/**
 * Cancels fetches whose responses would overwrite an optimistic update. Call `resume` to restart them, or a first load
 * stays empty forever.
 */
export function interruptFetches(client: QueryClient, keys: readonly QueryKey[]): { resume(): void } {
  const interrupted = new Set(
    keys.flatMap((key) => entriesUnder(client, key)).filter(({ state }) => state.fetchStatus === 'fetching'),
  )
  for (const query of interrupted) void query.cancel({ revert: true, silent: true })
  return {
    resume() {
      for (const { queryKey } of interrupted) refresh(client, queryKey, { exact: true })
      interrupted.clear()
    },
  }
}
