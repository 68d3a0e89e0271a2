import type { InfiniteData, QueryClient } from '@tanstack/react-query'
import { entriesUnder } from '../../cache/entries-under.ts'
import { refresh, writeEntry } from '../../cache/entries.ts'
import { mapSame } from '../../cache/map-same.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { inboxKeys } from '../keys.ts'

/** Must return the same list if it changes nothing. */
type InboxListPatch = (items: readonly InboxItem[]) => readonly InboxItem[]

type ArchivePage = { items: readonly InboxItem[] }

const hasItems = (data: object): data is ArchivePage => 'items' in data && Array.isArray(data.items)
const hasPages = (data: object): data is InfiniteData<unknown> => 'pages' in data && Array.isArray(data.pages)

/**
 * Changes the rows of any cached inbox list: a plain list, one page of the archive, or all its pages. Counts stay
 * unchanged.
 */
export function mapArchivedInboxCache<T>(data: T, patch: InboxListPatch): T {
  if (typeof data !== 'object' || data === null) return data
  if (Array.isArray(data)) return patch(data as InboxItem[]) as T
  if (hasItems(data)) {
    const items = patch(data.items)
    return items === data.items ? data : { ...data, items }
  }
  if (!hasPages(data)) return data
  const pages = mapSame(data.pages, (page) => mapArchivedInboxCache(page, patch))
  return pages === data.pages ? data : { ...data, pages }
}

const issueIds = new WeakMap<readonly InboxItem[], ReadonlySet<string | null>>()

/** The issues of a list. Memoised per list, because each of many events a second asks whether its issue is in there. */
function issueIdsOf(items: readonly InboxItem[]): ReadonlySet<string | null> {
  const known = issueIds.get(items)
  if (known) return known
  const ids = new Set(items.map(({ issue_id }) => issue_id))
  issueIds.set(items, ids)
  return ids
}

/** Changes those cached lists of the workspace (live, snoozed and archived) that contain notifications of the issues. */
export function patchInboxLists(cache: QueryClient, ws: string, ids: readonly string[], change: InboxListPatch): void {
  const patch: InboxListPatch = (items) => (ids.some((id) => issueIdsOf(items).has(id)) ? change(items) : items)
  const lists = [inboxKeys.list(ws), inboxKeys.snoozed(ws), inboxKeys.archived(ws)]
  for (const { queryKey, state } of lists.flatMap((prefix) => entriesUnder(cache, prefix))) {
    const held: unknown = state.data
    const next = mapArchivedInboxCache(held, patch)
    const isBeingRead = state.fetchStatus === 'fetching'
    if (next !== held) writeEntry(cache, queryKey, next)
    // The response of a running request may be from before this change.
    if (isBeingRead && (next !== held || held === undefined)) refresh(cache, queryKey, { exact: true })
  }
}
