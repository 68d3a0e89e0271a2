import type { QueryClient } from '@tanstack/react-query'
import { agentActivityKeys, agentRunCountsKeys, agentTasksKeys, agentTaskSnapshotKeys } from '../../agents/keys.ts'
import { ApiError } from '../../api/api-error.ts'
import { entriesUnder } from '../../cache/entries-under.ts'
import { endEntry, refresh } from '../../cache/entries.ts'
import { labelKeys } from '../../labels/keys.ts'
import { issueKeys } from '../keys.ts'
import { useRecentIssuesStore } from '../recent-issues.ts'
import { useRecentContextStore } from '../../chat/recent-context-store.ts'
import { copiesIn, issueEntryIndex } from './entry-index.ts'
import type { EntryShape } from './issue-entries.ts'
import { refreshIssueCollections, refreshSubIssues } from './list-refreshes.ts'
import { overwrite, type Overwritten } from '../../cache/overwritten.ts'
import { noteDeletion } from './seen-revisions.ts'

export interface DeletedIssueCacheMetadata {
  parentIssueIds: string[]
}

/**
 * Collects the issue's parents, whose progress must be refetched after the deletion. Call it before the cached copies
 * are removed.
 */
export function collectDeletedIssueCacheMetadata(
  cache: QueryClient,
  ws: string,
  issueId: string,
): DeletedIssueCacheMetadata {
  const parents = issueEntryIndex(cache)
    .holding(ws, issueId)
    .flatMap((entry) => [
      ...copiesIn(entry, issueId).map((copy) => copy.parent_issue_id),
      entry.shape.kind === 'children' ? (entry.query.queryKey.at(-1) as string) : undefined,
    ])
  return { parentIssueIds: [...new Set(parents.filter((id) => typeof id === 'string'))] }
}

function prune(cache: QueryClient, ws: string, issueId: string, kinds?: EntryShape['kind'][]): Overwritten[] {
  const overwritten: Overwritten[] = []
  for (const { query, shape } of issueEntryIndex(cache).holding(ws, issueId))
    if (!kinds || kinds.includes(shape.kind))
      overwrite(cache, query.queryKey, shape.without(query.state.data, issueId), overwritten)
  return overwritten
}

/** Removes the issue from the cached lists. `restoreOverwritten` can undo this with the returned value. */
export const pruneDeletedIssueFromListCaches = (cache: QueryClient, ws: string, issueId: string): Overwritten[] =>
  prune(cache, ws, issueId, ['buckets', 'flat'])

/** Removes the issue from the cached sub-issues of its parents. */
export const pruneDeletedIssueFromParentChildrenCaches = (
  cache: QueryClient,
  ws: string,
  issueId: string,
): Overwritten[] => prune(cache, ws, issueId, ['children'])

export const invalidateDeletedIssueParentCaches = (
  cache: QueryClient,
  ws: string,
  { parentIssueIds }: DeletedIssueCacheMetadata,
): void => refreshSubIssues(cache, ws, new Set(parentIssueIds))

/** Refetches counts and lists of agent runs, which may include runs of the issue. */
export function invalidateDeletedIssueDependentCaches(cache: QueryClient, ws: string): void {
  refresh(cache, agentTaskSnapshotKeys.all(ws))
  refresh(cache, agentActivityKeys.last30d(ws))
  refresh(cache, agentRunCountsKeys.last30d(ws))
  refresh(cache, agentTasksKeys.all(ws))
}

/** Cache keys of an issue's related records. */
const scopedKeys = (ws: string, issueId: string) => [
  issueKeys.timeline(issueId),
  issueKeys.subscribers(issueId),
  issueKeys.usage(issueId),
  issueKeys.attachments(issueId),
  issueKeys.tasks(issueId),
  issueKeys.children(ws, issueId),
  labelKeys.byIssue(ws, issueId),
]

/** Refetches an issue's related records. For an issue that may have been deleted. */
export function invalidateIssueScopedCaches(cache: QueryClient, ws: string, issueId: string): void {
  for (const key of scopedKeys(ws, issueId)) refresh(cache, key)
}

/** Removes an issue from the cache after the server has confirmed its deletion. */
export function cleanupDeletedIssueCaches(
  cache: QueryClient,
  ws: string,
  issueId: string,
  metadata: DeletedIssueCacheMetadata = collectDeletedIssueCacheMetadata(cache, ws, issueId),
): void {
  noteDeletion(cache, ws, issueId)
  const own = issueEntryIndex(cache)
    .holding(ws, issueId)
    .filter(({ shape }) => shape.kind === 'detail')
  prune(cache, ws, issueId)
  invalidateDeletedIssueParentCaches(cache, ws, metadata)

  // Open pages of the issue get this error, so that they show that it was deleted.
  const gone = new ApiError('The issue has been deleted', 404, 'Not Found')
  for (const { query } of own) endEntry(cache, query.queryKey, gone)
  for (const query of scopedKeys(ws, issueId).flatMap((key) => entriesUnder(cache, key)))
    cache.getQueryCache().remove(query)

  refresh(cache, issueKeys.childProgress(ws))
  refreshIssueCollections(cache, ws)
  invalidateDeletedIssueDependentCaches(cache, ws)
  useRecentIssuesStore.getState().forgetIssue(ws, issueId)
  useRecentContextStore.getState().forgetContext(ws, { type: 'issue', id: issueId })
}
