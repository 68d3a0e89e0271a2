import type { QueryClient } from '@tanstack/react-query'
import { entriesUnder } from '../../cache/entries-under.ts'
import { inRefreshBatch, interruptFetches, refresh } from '../../cache/entries.ts'
import { refreshAndWait } from '../../cache/refresh-and-wait.ts'
import { underPendingWrites } from '../../issues/cache/pending-writes.ts'
import type { InboxItem } from '../../types/inbox.ts'
import { useInboxSelectionStore } from '../inbox-selection-store.ts'
import { inboxKeys } from '../keys.ts'
import { patchInboxIssueProjection } from './issue-projection.ts'
import { onInboxInvalidate } from './owed-rereads.ts'
import { patchInboxLists } from './patch-lists.ts'

export { onInboxInvalidate }

export function onInboxNew(cache: QueryClient, ws: string, _item: InboxItem): void {
  onInboxInvalidate(cache, ws)
}

/** Refetches the unread counts of all workspaces, shown in the rail and on the application's badge. */
export function onInboxSummaryInvalidate(cache: QueryClient): void {
  refresh(cache, inboxKeys.summary())
}

/** Updates the issue's status in its notifications, which contain a copy of it. */
export const onInboxIssueStatusChanged = (cache: QueryClient, ws: string, issueId: string, status: string): void =>
  patchInboxIssueProjection(cache, ws, issueId, underPendingWrites(cache, ws, issueId, { status }))

/** Removes the notifications of deleted issues from every list, and from the inbox's selection state. */
function forgetIssues(cache: QueryClient, ws: string, ids: readonly string[]): Promise<void> {
  const isLeft = ({ issue_id }: InboxItem) => issue_id === null || !ids.includes(issue_id)
  patchInboxLists(cache, ws, ids, (items) => items.filter(isLeft))
  useInboxSelectionStore.getState().forgetRows(ws, ids)
  return refreshAndWait(cache, [inboxKeys.summary(), inboxKeys.archived(ws), inboxKeys.facets(ws)])
}

/** Handles the event for an issue that was deleted by anybody. */
export const onInboxIssueDeleted = (cache: QueryClient, ws: string, issueId: string): Promise<void> =>
  forgetIssues(cache, ws, [issueId])

/** Handles issues that were deleted in this window. */
export async function onInboxIssuesDeleted(cache: QueryClient, ws: string, ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return
  const wasReading = cancelInboxLists(cache, ws)
  const isForgotten = forgetIssues(cache, ws, ids)
  if (wasReading) onInboxInvalidate(cache, ws)
  await isForgotten
}

/**
 * Cancels refetches that would restore what is about to change. Returns whether any were running, because the caller
 * must restart them.
 */
export function cancelInboxLists(cache: QueryClient, ws: string): boolean {
  const lists = [inboxKeys.list(ws), inboxKeys.snoozed(ws)]
  const wasReading = lists.some((key) => entriesUnder(cache, key).some(({ state }) => state.fetchStatus === 'fetching'))
  if (wasReading) interruptFetches(cache, lists)
  return wasReading
}

/** Refetches the inbox after a write of issues, if a refetch was cancelled for it or the write failed. */
export function settleInboxAfterIssueWrite(cache: QueryClient, ws: string, wasReading: boolean, failed: boolean): void {
  if (wasReading || failed) onInboxInvalidate(cache, ws)
}

/** Refetches after a write of notifications. Unread counts always come from the server. */
export function refreshInboxAfterWrite(cache: QueryClient, ws: string): void {
  inRefreshBatch(
    cache,
    () => {
      onInboxInvalidate(cache, ws)
      onInboxSummaryInvalidate(cache)
    },
    { atOnce: true },
  )
}
