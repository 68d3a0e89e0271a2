import { focusManager, type Query, type QueryClient } from '@tanstack/react-query'

/** Query `meta` that controls refetches after other people's changes. */
interface RereadMeta extends Record<string, unknown> {
  /** The shortest time between two refetches, in milliseconds. */
  rereadEvery?: number | (() => number)
  /**
   * Refetch only while the window is visible. Not for counts and messages, which the system also shows outside the
   * window.
   */
  waitsForSight?: boolean
}

declare module '@tanstack/react-query' {
  interface Register {
    queryMeta: RereadMeta
  }
}

export const PACE_MS = 1000
/** The interval while refetches are held back. Even then counts and order must not stay wrong for long. */
const HELD_PACE_MS = 10_000

/** For queries that are expensive for the server, because they cover a whole workspace or project. */
export const costlyRead: RereadMeta = { rereadEvery: 5000, waitsForSight: true }

/** What the next refetch of an entry waits for. */
type Wait =
  /** The running fetch, which may have missed the change. */
  | { for: 'fetch'; isPatient: boolean }
  | { for: 'time'; timer: ReturnType<typeof setTimeout> }
  /** The window, which isn't visible. */
  | { for: 'sight' }

class Rereads {
  private readonly waits = new Map<Query, Wait>()
  private readonly readAt = new WeakMap<Query, number>()
  private readonly ended = new WeakSet<Query>()
  /** The number of changes that are being saved, for each cache entry. The key is the query's hash. */
  private readonly writes = new Map<string, number>()
  private holds = 0
  private stopWatching: (() => void) | undefined

  constructor(client: QueryClient) {
    client.getQueryCache().subscribe((event) => {
      const { query } = event
      if (event.type === 'removed') this.forget(query)
      if (event.type !== 'updated') return
      const wait = this.waits.get(query)
      if (wait?.for !== 'fetch' || query.state.fetchStatus !== 'idle') return
      this.forget(query)
      // A cancelled fetch restores the entry's earlier state, which may lack the stale mark.
      if (event.action.type === 'setState') query.invalidate()
      // Deferred, because the query is still settling during this event.
      else queueMicrotask(() => this.read(query, wait.isPatient))
    })
  }

  /** Marks an entry stale and refetches it if it is mounted. A patient refetch keeps the shortest interval. */
  read(query: Query, isPatient: boolean): void {
    if (this.ended.has(query) && query.state.status === 'error') return
    query.invalidate()
    if (this.writes.has(query.queryHash)) return
    // A running fetch may finish: if every event cancelled it, no data would arrive while events keep coming.
    if (query.state.fetchStatus === 'fetching') this.waitForFetch(query, isPatient)
    else if (!query.isActive() || query.isStatic()) return
    else if (isPatient && query.meta?.waitsForSight && !focusManager.isFocused()) this.waitForSight(query)
    else this.readOnTime(query, isPatient)
  }

  end(query: Query, error: Error): void {
    this.forget(query)
    this.ended.add(query)
    void query.cancel({ revert: true, silent: true })
    query.setState({ data: undefined, status: 'error', error, fetchStatus: 'idle' })
  }

  /**
   * Stops refetches of an entry while a change of it is being saved, because the server could still return the old data.
   * The returned function ends the change. If it returns true, no other change is running and the caller must refetch.
   */
  beginWrite(hash: string): () => boolean {
    this.writes.set(hash, (this.writes.get(hash) ?? 0) + 1)
    return () => {
      const others = (this.writes.get(hash) ?? 1) - 1
      if (others > 0) this.writes.set(hash, others)
      else this.writes.delete(hash)
      return others === 0
    }
  }

  hold(): () => void {
    this.holds += 1
    return () => {
      this.holds -= 1
      this.readWaitingFor('time')
    }
  }

  private paceOf({ meta: { rereadEvery = PACE_MS, waitsForSight } = {} }: Query): number {
    const pace = typeof rereadEvery === 'function' ? rereadEvery() : rereadEvery
    return waitsForSight && this.holds > 0 ? Math.max(pace, HELD_PACE_MS) : pace
  }

  private readOnTime(query: Query, isPatient: boolean): void {
    const delay = isPatient ? (this.readAt.get(query) ?? -Infinity) + this.paceOf(query) - Date.now() : 0
    if (delay > 0) {
      if (this.waits.get(query)?.for !== 'time')
        this.wait(query, { for: 'time', timer: setTimeout(() => this.readIfStale(query), delay) })
      return
    }
    this.forget(query)
    this.readAt.set(query, Date.now())
    query.fetch(undefined, { cancelRefetch: false }).catch(() => {}) // The entry holds its error.
  }

  /** Refetches an entry after its delay, unless another refetch has updated it meanwhile. */
  private readIfStale(query: Query): void {
    this.forget(query)
    if (query.state.isInvalidated) this.read(query, true)
  }

  private waitForFetch(query: Query, isPatient: boolean): void {
    const held = this.waits.get(query)
    const isUrgent = !isPatient || (held?.for === 'fetch' && !held.isPatient)
    this.wait(query, { for: 'fetch', isPatient: !isUrgent })
  }

  private waitForSight(query: Query): void {
    this.wait(query, { for: 'sight' })
    this.stopWatching ??= focusManager.subscribe((isFocused) => {
      if (!isFocused) return
      this.stopWatching?.()
      this.stopWatching = undefined
      this.readWaitingFor('sight')
    })
  }

  private readWaitingFor(reason: Wait['for']): void {
    // Iterates over a copy, because entries that must go on waiting are appended again.
    for (const [query, wait] of Array.from(this.waits)) if (wait.for === reason) this.readIfStale(query)
  }

  private wait(query: Query, wait: Wait): void {
    this.forget(query)
    this.waits.set(query, wait)
  }

  private forget(query: Query): void {
    const held = this.waits.get(query)
    if (held?.for === 'time') clearTimeout(held.timer)
    this.waits.delete(query)
  }
}

const rereads = new WeakMap<QueryClient, Rereads>()

export function rereadsOf(client: QueryClient): Rereads {
  const known = rereads.get(client) ?? new Rereads(client)
  rereads.set(client, known)
  return known
}
