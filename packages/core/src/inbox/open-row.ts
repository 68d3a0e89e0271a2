import type { QueryClient } from '@tanstack/react-query'
import { readEntry } from '../cache/entries.ts'
import type { WorkspacePaths } from '../paths/workspace-paths.ts'
import type { InboxItem } from '../types/inbox.ts'
import { getInboxDisplayTitle } from './display-title.ts'
import { inboxRowKey } from './filters/inbox-rows.ts'
import type { InboxTab } from './inbox-selection-store.ts'
import { inboxKeys } from './keys.ts'

/** The URL of the inbox page with a tab and an optional open row. */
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
 * The row to open when the row of `key` is removed: the next one in the list, or the nearest one before it at the end.
 * `takes` tells which other rows are removed with it.
 */
export function nextInboxRow(
  rows: readonly InboxItem[],
  key: string,
  takes: (item: InboxItem) => boolean = () => false,
): InboxItem | null {
  const index = rows.findIndex((row) => inboxRowKey(row) === key)
  const isRemaining = (row: InboxItem) => inboxRowKey(row) !== key && !takes(row)
  return rows.slice(index + 1).find(isRemaining) ?? rows.slice(0, Math.max(index, 0)).findLast(isRemaining) ?? null
}

/** The notification's name in the "undo" message. */
export const clearedLabelForItem = (item: InboxItem): string => item.issue_identifier || getInboxDisplayTitle(item)

/**
 * Collects one notification of each row that a batch archive will remove. This must happen before the request, because
 * the response contains only their number.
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
