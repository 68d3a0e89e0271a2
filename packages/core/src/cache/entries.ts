import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { entriesUnder } from './entries-under.ts'
import { hashQueryKey } from './hash-query-key.ts'
import { rereadsOf } from './rereads.ts'

/**
 * The ways in which cached records are written and refreshed. Entries never age by themselves, so a forgotten stale mark
 * is a list that stays wrong for good: use these, not the query client's own setters.
 */

/** What an entry holds. Writers ask for every event, and the query client's own way takes several times as long. */
export const readEntry = (client: QueryClient, key: QueryKey): unknown =>
  client.getQueryCache().get(hashQueryKey(key))?.state.data

type Change<T> = (held: T | undefined) => T | undefined

/** Writes an entry and keeps its stale mark, which the query client would clear. Nothing is written for `undefined`. */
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
  /** Picks entries of the family. Has to be the same function each time, for a batch to know it again. */
  only?: (key: QueryKey) => boolean
}

interface Collected {
  families: Map<Family['only'], Map<string, Family>>
  /** The hashes of single entries. */
  entries: Set<string>
}
const batches = new WeakMap<QueryClient, Collected>()

type RefreshOptions = { exact?: boolean; only?: Family['only'] }

/**
 * Reads a family again where it is shown, and marks the rest stale: at once when called alone. Inside `inRefreshBatch` it is done once
 * for the batch, and no more than once a second for each entry.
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
 * Runs work that may refresh the same families many times, and refreshes each of them once at its end. What the person at this page has
 * done does not wait for its second.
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

/** Until the result is called, what waits for sight is read again for the changes of others only every ten seconds. */
export const holdRereads = (client: QueryClient): (() => void) => rereadsOf(client).hold()

/**
 * For a record that is gone for good. Screens that show it are told with this error, and nothing asks the server for it again until
 * somebody opens it anew.
 */
export function endEntry(client: QueryClient, key: QueryKey, error: Error): void {
  const query = client.getQueryCache().get(hashQueryKey(key))
  if (query?.isActive()) rereadsOf(client).end(query, error)
  else if (query) client.getQueryCache().remove(query)
}

/**
 * Stops reads whose answers would overwrite an optimistic change. `resume` starts them again; without it a first load stays
 * empty for ever.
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
