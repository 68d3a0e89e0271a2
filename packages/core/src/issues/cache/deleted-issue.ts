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

/** To be asked before the copies go. */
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

/** Takes the issue out of the lists. If that was too early, `restoreOverwritten` takes the answer back. */
export const pruneDeletedIssueFromListCaches = (cache: QueryClient, ws: string, issueId: string): Overwritten[] =>
  prune(cache, ws, issueId, ['buckets', 'flat'])

/** The same for the sub-issues of its parents. */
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

/** What counts or lists agents' runs, those of the issue among them. */
export function invalidateDeletedIssueDependentCaches(cache: QueryClient, ws: string): void {
  refresh(cache, agentTaskSnapshotKeys.all(ws))
  refresh(cache, agentActivityKeys.last30d(ws))
  refresh(cache, agentRunCountsKeys.last30d(ws))
  refresh(cache, agentTasksKeys.all(ws))
}

/** What is cached of the issue beside the issue itself. */
const scopedKeys = (ws: string, issueId: string) => [
  issueKeys.timeline(issueId),
  issueKeys.subscribers(issueId),
  issueKeys.usage(issueId),
  issueKeys.attachments(issueId),
  issueKeys.tasks(issueId),
  issueKeys.children(ws, issueId),
  labelKeys.byIssue(ws, issueId),
]

/** For when nobody can say whether the issue is gone. */
export function invalidateIssueScopedCaches(cache: QueryClient, ws: string, issueId: string): void {
  for (const key of scopedKeys(ws, issueId)) refresh(cache, key)
}

/** For a deletion that the server has confirmed. */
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

  // A page that shows the issue has to say that it is gone.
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
