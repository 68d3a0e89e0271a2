import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { interruptFetches, refresh } from './entries.ts'
import { hashQueryKey } from './hash-query-key.ts'
import { overwrite, restoreOverwritten, type Overwritten } from './overwritten.ts'
import { rereadsOf } from './rereads.ts'

/** An optimistic update of one cache entry. */
export interface EntryWrite {
  /** Rolls back this change only. */
  undo: () => void
  /** Call it last, after success and failure alike. Refetches the entry and those below it. */
  end: () => void
}

/** `change` gets `undefined` when the entry isn't cached, and may return `undefined` to leave it uncached. */
export function beginEntryWrite<T>(
  client: QueryClient,
  key: QueryKey,
  change: (held: T | undefined) => T | undefined,
): EntryWrite {
  const endWrite = rereadsOf(client).beginWrite(hashQueryKey(key))
  interruptFetches(client, [key]) // `end` refetches it
  const remembered: Overwritten[] = []
  overwrite(client, key, change(client.getQueryData<T>(key)), remembered)
  return {
    undo: () => restoreOverwritten(client, remembered),
    end() {
      // A response from between two changes would hide the later one.
      if (endWrite()) refresh(client, key)
    },
  }
}
