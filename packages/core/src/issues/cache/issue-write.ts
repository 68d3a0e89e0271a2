import type { QueryClient } from '@tanstack/react-query'
import { inRefreshBatch, interruptFetches, refresh } from '../../cache/entries.ts'
import { cancelInboxLists, settleInboxAfterIssueWrite } from '../../inbox/cache/appliers.ts'
import type { Issue } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'
import { onIssueSaved } from '../realtime/appliers.ts'
import { issueEntryIndex } from './entry-index.ts'
import { applyIssueChange, rollbackIssueChange, type IssuePatch } from './issue-change.ts'
import { issueChangedDims } from './list-membership.ts'
import { invalidateIssueDerivatives, invalidateStaleListKeys, refreshSubIssues } from './list-refreshes.ts'
import { addPendingWrite, overlayOf } from './pending-writes.ts'
import { invalidateIssueOwnerProjections } from './revisions.ts'

/** An optimistic change. Call `succeed` or `fail` when the server has responded. */
export interface IssueWrite {
  /** Pass the server's copies if the response contains any. */
  succeed: (saved?: readonly Issue[]) => void
  /** Rolls back this change only. */
  fail: () => void
}

/** Applies a change of one or more issues to the cache before it is sent. */
export function beginIssueWrite(cache: QueryClient, ws: string, ids: readonly string[], patch: IssuePatch): IssueWrite {
  const { list, myAll, flatAll, tableAll } = issueKeys
  const isInNotifications = patch.status !== undefined || patch.priority !== undefined
  const reads = interruptFetches(
    cache,
    [list, myAll, flatAll, tableAll].map((family) => family(ws)),
  )
  const wasReadingInbox = isInNotifications && cancelInboxLists(cache, ws)
  const overlay = overlayOf(patch)
  const parents = new Set<string>()
  const changes = ids.map((id) => {
    for (const { query, shape } of issueEntryIndex(cache).holding(ws, id))
      if (shape.kind === 'children') parents.add(query.queryKey.at(-1) as string)
    const baseIssue = cache.getQueryData<Issue>(issueKeys.detail(ws, id))
    const change = applyIssueChange(cache, ws, id, patch, { changed: issueChangedDims(patch, baseIssue), baseIssue })
    if (change.prevIssue?.parent_issue_id) parents.add(change.prevIssue.parent_issue_id)
    return { id, change, end: addPendingWrite(cache, ws, id, overlay) }
  })
  if (patch.parent_issue_id) parents.add(patch.parent_issue_id)

  const end = (work: () => void, failed = false) => {
    // From now on, server data is no longer overridden by this write.
    for (const { id, end: endPending } of changes) if (endPending()) invalidateIssueOwnerProjections(cache, ws, id)
    work()
    // The rest is refetched, because only the server can compute it.
    const statusOrProjectChanged = patch.status !== undefined || patch.project_id !== undefined
    invalidateIssueDerivatives(cache, ws, { statusOrProjectChanged })
    refresh(cache, tableAll(ws))
    invalidateStaleListKeys(
      cache,
      changes.flatMap(({ change }) => change.staleKeys),
    )
    refreshSubIssues(cache, ws, parents)
    reads.resume()
    settleInboxAfterIssueWrite(cache, ws, wasReadingInbox, failed && isInNotifications)
  }
  /** One batch, so that mounted lists are refetched only once. */
  const atEnd = (work: () => void, failed?: boolean) => inRefreshBatch(cache, () => end(work, failed), { atOnce: true })

  return {
    succeed: (saved = []) =>
      atEnd(() => {
        for (const issue of saved) onIssueSaved(cache, ws, issue, patch)
      }),
    fail: () =>
      atEnd(() => {
        for (const { id, change } of changes.toReversed()) rollbackIssueChange(cache, ws, id, change)
        // The server may have applied the change although its response was lost.
        for (const id of ids) refresh(cache, issueKeys.detail(ws, id))
        for (const family of [list, myAll, flatAll]) refresh(cache, family(ws))
      }, true),
  }
}
