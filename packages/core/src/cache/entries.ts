import { hashKey, type Query, type QueryClient, type QueryFilters, type QueryKey } from '@tanstack/react-query'

/**
 * The four ways in which cached records are written and refreshed. Entries never age by themselves, so a forgotten stale mark
 * is a list that stays wrong for good: use these, not the query client's own setters.
 */

type Next<T> = T | ((held: T | undefined) => T | undefined)

/** Writes an entry and keeps its stale mark, which the query client would clear. Nothing is written for `undefined`. */
export function writeEntry<T>(client: QueryClient, key: QueryKey, next: Next<T>): void {
  const entry = client.getQueryCache().find({ queryKey: key, exact: true })
  const wasStale = entry?.state.isInvalidated === true
  client.setQueryData<T>(key, next)
  if (wasStale) entry.invalidate()
}

interface Refreshes {
  /** Families asked for inside a batch, by the hash of what was asked. */
  collected: Map<string, QueryFilters> | undefined
  /** Entries that are being read right now and must be read once more, since the answer may be older than the change. */
  again: Set<Query>
}

const refreshesOf = new WeakMap<QueryClient, Refreshes>()

function refreshesFor(client: QueryClient): Refreshes {
  const known = refreshesOf.get(client)
  if (known) return known
  const refreshes: Refreshes = { collected: undefined, again: new Set() }
  refreshesOf.set(client, refreshes)
  client.getQueryCache().subscribe((event) => {
    if (event.type === 'removed') refreshes.again.delete(event.query)
    if (event.type !== 'updated') return
    const { action, query } = event
    const ended = (action.type === 'success' && !action.manual) || action.type === 'error'
    // After this event, not inside it: the entry is still settling.
    if (ended && refreshes.again.delete(query))
      queueMicrotask(() => refreshNow(client, { queryKey: query.queryKey, exact: true }))
  })
  return refreshes
}

function refreshNow(client: QueryClient, family: QueryFilters): void {
  const { again } = refreshesFor(client)
  for (const query of client.getQueryCache().findAll(family)) {
    if (query.state.fetchStatus === 'fetching') again.add(query)
  }
  // A running read is left to finish: cancelling it for each event would keep new data away for as long as events come.
  void client.invalidateQueries(family, { cancelRefetch: false })
}

/** Reads a family again where it is shown, and marks the rest stale. Collected and done once inside `inRefreshBatch`. */
export function refresh(client: QueryClient, queryKey: QueryKey, { exact = false }: { exact?: boolean } = {}): void {
  const { collected } = refreshesFor(client)
  if (collected) collected.set(hashKey([queryKey, exact]), { queryKey, exact })
  else refreshNow(client, { queryKey, exact })
}

/** Runs work that may refresh the same families many times, and refreshes each of them once at its end. */
export function inRefreshBatch<T>(client: QueryClient, work: () => T): T {
  const refreshes = refreshesFor(client)
  if (refreshes.collected) return work()
  const collected = new Map<string, QueryFilters>()
  refreshes.collected = collected
  try {
    return work()
  } finally {
    refreshes.collected = undefined
    for (const family of collected.values()) refreshNow(client, family)
  }
}

/**
 * Stops reads whose answers would overwrite an optimistic change. `resume` starts them again; without it a first load stays
 * empty for ever.
 */
export function interruptFetches(client: QueryClient, keys: readonly QueryKey[]): { resume(): void } {
  const interrupted = new Set(
    keys.flatMap((queryKey) => client.getQueryCache().findAll({ queryKey, fetchStatus: 'fetching' })),
  )
  for (const query of interrupted) void query.cancel({ revert: true, silent: true })
  return {
    resume() {
      for (const { queryKey } of interrupted) refresh(client, queryKey, { exact: true })
      interrupted.clear()
    },
  }
}
