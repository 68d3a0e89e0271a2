import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { isSameValue } from '../lib/is-same-value.ts'
import { readEntry, refresh, writeEntry } from './entries.ts'

/** One local change of a cache entry, kept for its rollback. */
export interface Overwritten {
  key: QueryKey
  previous: unknown
  /** The data after the change. If the entry differs now, somebody has changed it since. */
  written: unknown
}

/** Writes an entry if that changes it, and returns what a rollback needs. */
export function overwrite(client: QueryClient, key: QueryKey, next: unknown, remembered: Overwritten[]): void {
  const previous = readEntry(client, key)
  if (next === previous) return
  writeEntry(client, key, next)
  remembered.push({ key, previous, written: readEntry(client, key) })
}

/**
 * Rolls back the entries that nobody has changed since, and refetches all of them, so that no response or event from
 * the meantime is lost. Roll back several changes in reverse order.
 */
export function restoreOverwritten(client: QueryClient, remembered: readonly Overwritten[]): void {
  for (const { key, previous, written } of remembered.toReversed()) {
    const held = readEntry(client, key)
    // Compared by value, because the query cache can replace an object with an equal one.
    if (isSameValue(held, written)) writeEntry(client, key, previous)
    refresh(client, key, { exact: true })
  }
}
