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

/** The unread counts of all workspaces, which the rail and the application's badge show. */
export function onInboxSummaryInvalidate(cache: QueryClient): void {
  refresh(cache, inboxKeys.summary())
}

/** Rows carry the status of their issue. */
export const onInboxIssueStatusChanged = (cache: QueryClient, ws: string, issueId: string, status: string): void =>
  patchInboxIssueProjection(cache, ws, issueId, underPendingWrites(cache, ws, issueId, { status }))

/** Takes the notifications of deleted issues out of every list, and forgets where the reader was in them. */
function forgetIssues(cache: QueryClient, ws: string, ids: readonly string[]): Promise<void> {
  const isGone = ({ issue_id }: InboxItem) => issue_id !== null && ids.includes(issue_id)
  patchInboxLists(cache, ws, (items) => (items.some(isGone) ? items.filter((item) => !isGone(item)) : items))
  useInboxSelectionStore.getState().forgetRows(ws, ids)
  return refreshAndWait(cache, [inboxKeys.summary(), inboxKeys.archived(ws), inboxKeys.facets(ws)])
}

/** Somebody has deleted an issue. */
export const onInboxIssueDeleted = (cache: QueryClient, ws: string, issueId: string): Promise<void> =>
  forgetIssues(cache, ws, [issueId])

/** This page has deleted issues. */
export async function onInboxIssuesDeleted(cache: QueryClient, ws: string, ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return
  const wasReading = cancelInboxLists(cache, ws)
  const isForgotten = forgetIssues(cache, ws, ids)
  if (wasReading) onInboxInvalidate(cache, ws)
  await isForgotten
}

/** Stops reads that would bring back what is about to change. Answers whether there were any: they have to be made up for. */
export function cancelInboxLists(cache: QueryClient, ws: string): boolean {
  const lists = [inboxKeys.list(ws), inboxKeys.snoozed(ws)]
  const wasReading = lists.some((key) => entriesUnder(cache, key).some(({ state }) => state.fetchStatus === 'fetching'))
  if (wasReading) interruptFetches(cache, lists)
  return wasReading
}

/** Reads the inbox again after a write of issues, if that stopped a read or left its notifications in doubt. */
export function settleInboxAfterIssueWrite(cache: QueryClient, ws: string, wasReading: boolean, failed: boolean): void {
  if (wasReading || failed) onInboxInvalidate(cache, ws)
}

/** After a write of notifications. The unread counts are never worked out here: they follow the server. */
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
