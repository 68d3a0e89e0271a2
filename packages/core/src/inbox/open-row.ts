import type { QueryClient } from '@tanstack/react-query'
import { readEntry } from '../cache/entries.ts'
import type { WorkspacePaths } from '../paths/workspace-paths.ts'
import type { InboxItem } from '../types/inbox.ts'
import { getInboxDisplayTitle } from './display-title.ts'
import { inboxRowKey } from './filters/inbox-rows.ts'
import type { InboxTab } from './inbox-selection-store.ts'
import { inboxKeys } from './keys.ts'

/** The Inbox page on a tab, with a row open if a key is given. */
export function inboxTabHref(paths: Pick<WorkspacePaths, 'inbox'>, tab: InboxTab, key?: string | null): string {
  const query = new URLSearchParams()
  if (tab !== 'inbox') query.set('view', tab)
  if (key) query.set('issue', key)
  return query.size > 0 ? `${paths.inbox()}?${query}` : paths.inbox()
}

export const inboxRowHref = (
  paths: Pick<WorkspacePaths, 'inbox'>,
  item: Pick<InboxItem, 'id' | 'issue_id'>,
  tab: InboxTab = 'inbox',
): string => inboxTabHref(paths, tab, inboxRowKey(item))

/**
 * The row that opens when the row of `key` leaves: the next one in the list, or at the end of the list the nearest before it. `takes`
 * names the rows that leave together with it.
 */
export function nextInboxRow(
  rows: readonly InboxItem[],
  key: string,
  takes: (item: InboxItem) => boolean = () => false,
): InboxItem | null {
  const index = rows.findIndex((row) => inboxRowKey(row) === key)
  const stays = (row: InboxItem) => inboxRowKey(row) !== key && !takes(row)
  return rows.slice(index + 1).find(stays) ?? rows.slice(0, Math.max(index, 0)).findLast(stays) ?? null
}

/** How an undo names a notification. */
export const clearedLabelForItem = (item: InboxItem): string => item.issue_identifier || getInboxDisplayTitle(item)

/**
 * One notification of each row that a batch archive is going to take. The server only answers how many it took, so they have to be
 * collected before the request.
 */
export function collectBatchArchiveIds(
  cache: QueryClient,
  ws: string,
  archives: (item: InboxItem) => boolean,
): string[] {
  const ids = new Map<string, string>()
  for (const item of (readEntry(cache, inboxKeys.list(ws)) ?? []) as InboxItem[]) {
    const key = inboxRowKey(item)
    if (!item.archived && archives(item) && !ids.has(key)) ids.set(key, item.id)
  }
  return [...ids.values()]
}
