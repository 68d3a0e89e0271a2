import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { interruptFetches, refresh } from './entries.ts'
import { hashQueryKey } from './hash-query-key.ts'
import { overwrite, restoreOverwritten, type Overwritten } from './overwritten.ts'

/** An optimistic update of one cache entry. */
export interface EntryWrite {
  /** Rolls back this change only. */
  undo: () => void
  /** Call it last, after success and failure alike. Refetches the entry and those below it. */
  end: () => void
}

const running = new WeakMap<QueryClient, Map<string, number>>()

/** `change` gets `undefined` when the entry isn't cached, and may return `undefined` to leave it uncached. */
export function beginEntryWrite<T>(
  client: QueryClient,
  key: QueryKey,
  change: (held: T | undefined) => T | undefined,
): EntryWrite {
  const hash = hashQueryKey(key)
  const counts = running.get(client) ?? new Map<string, number>()
  running.set(client, counts)
  counts.set(hash, (counts.get(hash) ?? 0) + 1)

  interruptFetches(client, [key]) // `end` refetches it
  const remembered: Overwritten[] = []
  overwrite(client, key, change(client.getQueryData<T>(key)), remembered)
  return {
    undo: () => restoreOverwritten(client, remembered),
    end() {
      const others = (counts.get(hash) ?? 1) - 1
      // A response from between two changes would hide the later one.
      if (others > 0) counts.set(hash, others)
      else {
        counts.delete(hash)
        refresh(client, key)
      }
    },
  }
}
