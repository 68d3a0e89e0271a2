import { replaceEqualDeep, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { readEntry, refresh, writeEntry } from './entries.ts'

/** What one change of this page did to an entry, so that it can be taken back. */
export interface Overwritten {
  key: QueryKey
  previous: unknown
  /** As the change left it: if the entry holds something else now, somebody has changed it since. */
  written: unknown
}

/** Writes an entry if that changes it, and remembers how. */
export function overwrite(client: QueryClient, key: QueryKey, next: unknown, remembered: Overwritten[]): void {
  const previous = readEntry(client, key)
  if (next === previous) return
  writeEntry(client, key, next)
  remembered.push({ key, previous, written: readEntry(client, key) })
}

/**
 * Puts back what nobody has changed since, and reads all of it again: an answer or event that came meanwhile must not be lost. Of several
 * changes, take back the last one first.
 */
export function restoreOverwritten(client: QueryClient, remembered: readonly Overwritten[]): void {
  for (const { key, previous, written } of remembered.toReversed()) {
    const held = readEntry(client, key)
    // By value: the query cache makes new objects when it lays equal data over what is there.
    if (replaceEqualDeep(held, written) === held) writeEntry(client, key, previous)
    refresh(client, key, { exact: true })
  }
}
