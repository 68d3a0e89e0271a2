import type { QueryClient } from '@tanstack/react-query'
import { entriesUnder } from '../cache/entries-under.ts'
import { readEntry } from '../cache/entries.ts'
import type { InboxItem, SnoozedInboxEntry } from '../types/inbox.ts'
import { mapArchivedInboxCache } from './cache/patch-lists.ts'
import { inboxRowKey } from './filters/inbox-rows.ts'
import { inboxKeys } from './keys.ts'

const liveItems = (cache: QueryClient, ws: string) => (readEntry(cache, inboxKeys.list(ws)) ?? []) as InboxItem[]

export const snoozedEntries = (cache: QueryClient, ws: string) =>
  (readEntry(cache, inboxKeys.snoozed(ws)) ?? []) as SnoozedInboxEntry[]

/** Finds an archived notification in any of the archive's cache entries. */
function findArchived(cache: QueryClient, ws: string, isMatch: (item: InboxItem) => boolean): InboxItem | undefined {
  let found: InboxItem | undefined
  for (const { state } of entriesUnder(cache, inboxKeys.archived(ws)))
    mapArchivedInboxCache(state.data, (items) => {
      found ??= items.find(isMatch)
      return items
    })
  return found
}

export const cachedArchivedItem = (cache: QueryClient, ws: string, id: string): InboxItem | undefined =>
  findArchived(cache, ws, (item) => item.id === id)

/** The notification of a row in the inbox or its archive. */
export function cachedInboxRow(cache: QueryClient, ws: string, key: string, isArchived: boolean) {
  const isMatch = (item: InboxItem) => inboxRowKey(item) === key
  return isArchived ? findArchived(cache, ws, isMatch) : liveItems(cache, ws).find(isMatch)
}

/** The issue of a notification, if it is cached. Null for a notification without an issue. */
export function cachedInboxIssueId(cache: QueryClient, ws: string, id: string): string | null {
  const item = liveItems(cache, ws).find((live) => live.id === id) ?? cachedArchivedItem(cache, ws, id)
  return item?.issue_id ?? null
}

export const snoozedIssueId = (cache: QueryClient, ws: string, id: string): string | undefined =>
  snoozedEntries(cache, ws).find(({ item_id }) => item_id === id)?.issue_id

/** The time until which a notification's issue is snoozed. Null if it isn't. */
export function cachedInboxSnoozedUntil(cache: QueryClient, ws: string, id: string): string | null {
  const issueId = cachedInboxIssueId(cache, ws, id) ?? snoozedIssueId(cache, ws, id)
  if (!issueId) return null
  const asleep = snoozedEntries(cache, ws).find(({ issue_id }) => issue_id === issueId)
  const live = liveItems(cache, ws).find((item) => item.issue_id === issueId && !item.archived && item.snoozed_until)
  const until = asleep?.snoozed_until ?? live?.snoozed_until
  return until && Date.parse(until) > Date.now() ? until : null
}
