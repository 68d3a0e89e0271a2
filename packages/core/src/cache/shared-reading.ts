import { QueryObserver, type QueryClient, type QueryKey, type QueryObserverOptions } from '@tanstack/react-query'

/** A shared value, in the form that `useSyncExternalStore` expects. */
export interface SharedReading<Value> {
  subscribe: (listener: () => void) => () => void
  getSnapshot: () => Value
}

type ListOptions = QueryObserverOptions<any, any, any, any, any> & { queryKey: QueryKey }

interface SharedReadingDependencies<Value> {
  client: QueryClient
  /** Called again after each change reported by `follow`. */
  lists: () => readonly ListOptions[]
  /** Derives the value. Return `before` itself when nothing changed, so that no component rerenders. */
  derive: (before: Value | undefined) => Value
  /** Subscribes to dependencies other than the lists, and returns the unsubscribe function. */
  follow?: (changed: () => void) => () => void
}

/**
 * A value derived from a few lists, computed once and shared by hundreds of rows. With `useQuery` in each row, every
 * event would notify thousands of observers.
 */
export function createSharedReading<Value>({
  client,
  lists,
  derive,
  follow,
}: SharedReadingDependencies<Value>): SharedReading<Value> {
  const listeners = new Set<() => void>()
  const keys = lists().map(({ queryKey }) => queryKey)
  let seen: readonly unknown[] = []
  let value: Value | undefined
  let stop: (() => void) | undefined

  function start() {
    const observers = lists().map(
      (list) => new QueryObserver(client, { ...list, notifyOnChangeProps: ['data', 'status'] }),
    )
    const tell = () => {
      const before = value
      value = derive(before)
      if (value !== before) for (const listener of listeners) listener()
    }
    const stops = observers.map((observer) => observer.subscribe(tell))
    const unfollow = follow?.(() => {
      for (const [n, list] of lists().entries()) observers[n]?.setOptions({ ...observers[n].options, ...list })
      tell()
    })
    value = derive(value) // the lists may have changed while nobody was subscribed
    return () => {
      unfollow?.()
      for (const end of stops) end()
      seen = []
    }
  }

  return {
    subscribe(listener) {
      listeners.add(listener)
      stop ??= start()
      return () => {
        listeners.delete(listener)
        if (listeners.size > 0) return
        stop?.()
        stop = undefined
      }
    },
    getSnapshot() {
      if (!stop) {
        // Reads the cache directly, because nobody has subscribed during the first render.
        const now = keys.flatMap((key) => {
          const state = client.getQueryState(key)
          return [state?.data, state?.status]
        })
        if (seen.length === 0 || now.some((part, n) => part !== seen[n])) value = derive(value)
        seen = now
      }
      return value as Value
    },
  }
}

/** Returns a function that looks up a workspace's shared value, and creates it on first use. */
export function readingForEachWorkspace<Value>(create: (client: QueryClient, ws: string) => SharedReading<Value>) {
  const readings = new WeakMap<QueryClient, Map<string, SharedReading<Value>>>()
  return (client: QueryClient, ws: string): SharedReading<Value> => {
    const ofClient = readings.get(client) ?? new Map<string, SharedReading<Value>>()
    readings.set(client, ofClient)
    const reading = ofClient.get(ws) ?? create(client, ws)
    ofClient.set(ws, reading)
    return reading
  }
}
