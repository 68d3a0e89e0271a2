import type { Query, QueryClient } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'
import { drop, put, type GroupedSets } from '../../cache/grouped-sets.ts'
import { entryShape, type EntryShape } from './issue-entries.ts'

/** A cache entry that can contain issues. */
export interface IssueEntry {
  query: Query
  shape: EntryShape
  ws: string
}

interface IndexedEntry extends IssueEntry {
  /** The entry's latest data. The index is only updated on the next lookup. */
  data: unknown
  indexedIds: readonly string[]
}

/** Called after each successful fetch, with the data that it replaced. */
export type LandingListener = (entry: IssueEntry, previous: unknown) => void

/**
 * Finds the cache entries that contain an issue without scanning all of them, because there can be thousands of entries
 * and hundreds of events. Subscribes to the query cache, and indexes a changed entry only on the next lookup.
 */
export class IssueEntryIndex {
  private readonly entries = new Map<Query, IndexedEntry>()
  private readonly changed = new Set<IndexedEntry>()
  private readonly byIssue: GroupedSets<IndexedEntry> = new Map()
  private readonly byKind: GroupedSets<IndexedEntry> = new Map()

  constructor(client: QueryClient, onLanding: LandingListener) {
    const cache = client.getQueryCache()
    for (const query of cache.getAll()) this.add(query)
    cache.subscribe((event) => {
      if (event.type === 'added') this.add(event.query)
      if (event.type === 'removed') this.remove(event.query)
      if (event.type !== 'updated') return
      const entry = this.entries.get(event.query)
      const { data } = event.query.state
      if (!entry || entry.data === data) return
      const previous = entry.data
      entry.data = data
      this.changed.add(entry)
      if (event.action.type === 'success' && !event.action.manual) onLanding(entry, previous)
    })
  }

  holding(ws: string, issueId: string): IssueEntry[] {
    for (const entry of this.changed) this.indexAgain(entry)
    this.changed.clear()
    return [...(this.byIssue.get(`${ws} ${issueId}`) ?? [])]
  }

  /** Finds an issue by its identifier. Slow, because it scans all cached entries. */
  withIdentifier(ws: string, identifier: string): Issue | undefined {
    for (const entry of this.entries.values()) {
      const found =
        entry.ws === ws && entry.shape.copies(entry.query.state.data).find((copy) => copy.identifier === identifier)
      if (found) return found
    }
    return undefined
  }

  ofKind(ws: string, kind: EntryShape['kind']): IssueEntry[] {
    return [...(this.byKind.get(`${ws} ${kind}`) ?? [])]
  }

  private add(query: Query): void {
    const [family, ws] = query.queryKey
    const shape = entryShape(query.queryKey)
    if (family !== 'issues' || typeof ws !== 'string' || !shape) return
    const entry: IndexedEntry = { query, shape, ws, data: query.state.data, indexedIds: [] }
    this.entries.set(query, entry)
    this.changed.add(entry)
    put(this.byKind, `${ws} ${shape.kind}`, entry)
  }

  private remove(query: Query): void {
    const entry = this.entries.get(query)
    if (!entry) return
    this.entries.delete(query)
    this.changed.delete(entry)
    drop(this.byKind, `${entry.ws} ${entry.shape.kind}`, entry)
    for (const id of entry.indexedIds) drop(this.byIssue, `${entry.ws} ${id}`, entry)
  }

  private indexAgain(entry: IndexedEntry): void {
    const ids = entry.shape.copies(entry.data).map(({ id }) => id)
    const before = entry.indexedIds
    if (ids.length === before.length && ids.every((id, n) => id === before[n])) return
    for (const id of before) drop(this.byIssue, `${entry.ws} ${id}`, entry)
    for (const id of ids) put(this.byIssue, `${entry.ws} ${id}`, entry)
    entry.indexedIds = ids
  }
}
