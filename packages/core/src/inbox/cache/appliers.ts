import type { QueryClient } from '@tanstack/react-query'
import { refresh, writeEntry } from '../../cache/entries.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { inboxKeys } from '../keys.ts'

// placeholder: patching the archive's pages, and keeping the selection in step with rows that go

export function onInboxNew(cache: QueryClient, ws: string, _item: InboxItem): void {
  onInboxInvalidate(cache, ws)
}

export function onInboxInvalidate(cache: QueryClient, ws: string): void {
  refresh(cache, inboxKeys.all(ws))
}

/** The unread counts of all workspaces, which the rail and the application's badge show. */
export function onInboxSummaryInvalidate(cache: QueryClient): void {
  refresh(cache, inboxKeys.summary())
}

/** Rows carry the status of their issue. */
export function onInboxIssueStatusChanged(cache: QueryClient, ws: string, issueId: string, status: string): void {
  const isOld = (item: InboxItem) => item.issue_id === issueId && item.issue_status !== status
  for (const key of [inboxKeys.list(ws), inboxKeys.snoozed(ws)]) {
    const items = cache.getQueryData<InboxItem[]>(key)
    if (items?.some(isOld))
      writeEntry<InboxItem[]>(
        cache,
        key,
        items.map((item) => (isOld(item) ? { ...item, issue_status: status } : item)),
      )
  }
}

export async function onInboxIssueDeleted(cache: QueryClient, ws: string, _issueId: string): Promise<void> {
  onInboxInvalidate(cache, ws)
  onInboxSummaryInvalidate(cache)
}

/** Notifications that the server archived by itself, and why. */
export interface InboxBatchArchived {
  issue_id?: string
  reason?: string
}

// placeholder: remembering why a notification went, for the inbox to tell
export function noteInboxAutoArchive(_archived: InboxBatchArchived, _now = Date.now()): void {}
