import type { QueryClient } from '@tanstack/react-query'
import { refresh } from '../../cache/entries.ts'
import { underPendingWrites } from '../../issues/cache/pending-writes.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { inboxKeys } from '../keys.ts'
import { patchInboxIssueProjection } from './issue-projection.ts'
import { onInboxInvalidate } from './owed-rereads.ts'

export { onInboxInvalidate }

// placeholder: patching the archive's pages, and keeping the selection in step with rows that go

export function onInboxNew(cache: QueryClient, ws: string, _item: InboxItem): void {
  onInboxInvalidate(cache, ws)
}

/** The unread counts of all workspaces, which the rail and the application's badge show. */
export function onInboxSummaryInvalidate(cache: QueryClient): void {
  refresh(cache, inboxKeys.summary())
}

/** Rows carry the status of their issue. */
export const onInboxIssueStatusChanged = (cache: QueryClient, ws: string, issueId: string, status: string): void =>
  patchInboxIssueProjection(cache, ws, issueId, underPendingWrites(cache, ws, issueId, { status }))

export async function onInboxIssueDeleted(cache: QueryClient, ws: string, _issueId: string): Promise<void> {
  onInboxInvalidate(cache, ws)
  onInboxSummaryInvalidate(cache)
}
