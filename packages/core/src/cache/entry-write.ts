import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { interruptFetches, refresh } from './entries.ts'
import { hashQueryKey } from './hash-query-key.ts'
import { overwrite, restoreOverwritten, type Overwritten } from './overwritten.ts'

/** A change of one entry that shows before the server has answered. */
export interface EntryWrite {
  /** Takes back this change and nobody else's. */
  undo: () => void
  /** Comes last in either case. Reads the entry, and those below it, again. */
  end: () => void
}

const running = new WeakMap<QueryClient, Map<string, number>>()

/** `change` gets nothing when the entry isn't cached, and may leave it so. */
export function beginEntryWrite<T>(
  client: QueryClient,
  key: QueryKey,
  change: (held: T | undefined) => T | undefined,
): EntryWrite {
  const hash = hashQueryKey(key)
  const counts = running.get(client) ?? new Map<string, number>()
  running.set(client, counts)
  counts.set(hash, (counts.get(hash) ?? 0) + 1)

  interruptFetches(client, [key]) // started again at the end
  const remembered: Overwritten[] = []
  overwrite(client, key, change(client.getQueryData<T>(key)), remembered)
  return {
    undo: () => restoreOverwritten(client, remembered),
    end() {
      const others = (counts.get(hash) ?? 1) - 1
      // An answer from between two changes would take the later one off the screen.
      if (others > 0) counts.set(hash, others)
      else {
        counts.delete(hash)
        refresh(client, key)
      }
    },
  }
}
