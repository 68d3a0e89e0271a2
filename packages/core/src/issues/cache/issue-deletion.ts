import type { QueryClient } from '@tanstack/react-query'
import { inRefreshBatch, interruptFetches, refresh } from '../../cache/entries.ts'
import { restoreOverwritten } from '../../cache/overwritten.ts'
import { onInboxInvalidate, onInboxIssuesDeleted, onInboxSummaryInvalidate } from '../../inbox/cache/appliers.ts'
import { issueKeys } from '../keys.ts'
import { onIssueDeleted } from '../realtime/appliers.ts'
import {
  collectDeletedIssueCacheMetadata,
  invalidateDeletedIssueDependentCaches,
  invalidateDeletedIssueParentCaches,
  invalidateIssueScopedCaches,
  pruneDeletedIssueFromListCaches,
  pruneDeletedIssueFromParentChildrenCaches,
} from './deleted-issue.ts'
import { refreshIssueCollections } from './list-refreshes.ts'

/** An optimistic deletion. The issues have already been removed from the lists. */
export interface IssueDeletion {
  succeed: () => void
  fail: () => void
  /** Call it if the server has deleted only some of the issues and doesn't say which. */
  doubt: () => void
}

/**
 * The detail entries stay until the server has responded, so that an open page doesn't go blank if the deletion is
 * refused.
 */
export function beginIssueDeletion(cache: QueryClient, ws: string, ids: readonly string[]): IssueDeletion {
  const { list, myAll, flatAll, childrenAll, all } = issueKeys
  const reads = interruptFetches(
    cache,
    [list, myAll, flatAll, childrenAll].map((family) => family(ws)),
  )
  const parents = ids.map((id) => collectDeletedIssueCacheMetadata(cache, ws, id))
  const pruned = ids.flatMap((id) => [
    ...pruneDeletedIssueFromListCaches(cache, ws, id),
    ...pruneDeletedIssueFromParentChildrenCaches(cache, ws, id),
  ])
  const end = (work: () => void) => {
    work()
    refreshIssueCollections(cache, ws)
    invalidateDeletedIssueParentCaches(cache, ws, { parentIssueIds: parents.flatMap((m) => m.parentIssueIds) })
    reads.resume()
  }
  /** One batch, so that mounted lists are refetched only once. */
  const atEnd = (work: () => void) => () => inRefreshBatch(cache, () => end(work), { atOnce: true })

  return {
    succeed: atEnd(() => {
      for (const id of ids) onIssueDeleted(cache, ws, id)
      void onInboxIssuesDeleted(cache, ws, ids)
    }),
    fail: atEnd(() => restoreOverwritten(cache, pruned)),
    doubt: atEnd(() => {
      restoreOverwritten(cache, pruned)
      for (const id of ids) invalidateIssueScopedCaches(cache, ws, id)
      refresh(cache, all(ws))
      invalidateDeletedIssueDependentCaches(cache, ws)
      onInboxInvalidate(cache, ws)
      onInboxSummaryInvalidate(cache)
    }),
  }
}
