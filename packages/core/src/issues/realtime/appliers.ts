import type { QueryClient } from '@tanstack/react-query'
import { entriesUnder } from '../../cache/entries-under.ts'
import { refresh, writeEntry } from '../../cache/entries.ts'
import { invalidateProjectProgress } from '../../projects/refreshes.ts'
import type { Issue } from '../../types/issue.ts'
import { addIssueToBuckets, type BucketedIssueList } from '../cache/buckets.ts'
import { cleanupDeletedIssueCaches } from '../cache/deleted-issue.ts'
import { copiesIn, issueEntryIndex } from '../cache/entry-index.ts'
import { applyIssueChange } from '../cache/issue-change.ts'
import { issueChangedDims } from '../cache/list-membership.ts'
import {
  invalidateIssueDerivatives,
  invalidateSidebarListsForIssue,
  invalidateStaleListKeys,
  refreshSubIssues,
} from '../cache/list-refreshes.ts'
import { reconcileIssueFullSnapshotRevision, refetchForUnversionedIssueEvent } from '../cache/revisions.ts'
import { isDeleted, isNewer, isOutdated, noteRevision } from '../cache/seen-revisions.ts'
import { issueKeys } from '../keys.ts'
import { issueUnreadKeys } from '../side-keys.ts'
import { issueStatusCategory } from '../status-category.ts'

/**
 * Applies changes of issues to the cache: events from the server and responses to this window's writes. They can arrive
 * in any order, so their revisions are compared.
 */
export { invalidateLastActivitySortedIssueLists, invalidateUpdatedAtSortedIssueLists } from '../cache/list-refreshes.ts'
export { invalidateIssueOwnerProjections, onIssueAuxiliaryRevision } from '../cache/revisions.ts'
export * from './facet-appliers.ts'

export function onIssueCreated(cache: QueryClient, ws: string, issue: Issue): void {
  if (isDeleted(cache, ws, issue.id)) return
  // If an event for a newer revision arrived first, this copy is outdated. The lists are then refetched.
  const isKnownWhole = issueStatusCategory(issue) !== null && !isOutdated(cache, ws, issue)
  noteRevision(cache, ws, issue.id, issue.revision)
  for (const { queryKey, state } of entriesUnder(cache, issueKeys.list(ws))) {
    const list = state.data as BucketedIssueList | undefined
    if (isKnownWhole && list?.byStatus) writeEntry(cache, queryKey, addIssueToBuckets(list, issue))
    else refresh(cache, queryKey, { exact: true })
  }
  const { myAll, flatAll, tableAll, assigneeGroupsAll, projectGanttAll, sidebarAll } = issueKeys
  for (const family of [myAll, flatAll, tableAll, assigneeGroupsAll, projectGanttAll, sidebarAll])
    refresh(cache, family(ws))
  if (issue.project_id) invalidateProjectProgress(cache, ws)
  if (issue.parent_issue_id) refreshSubIssues(cache, ws, new Set([issue.parent_issue_id]))
}

/** Which fields have changed. An absent flag is derived from the cached copy. */
export interface IssueUpdateMeta {
  assigneeChanged?: boolean
  statusChanged?: boolean
  projectChanged?: boolean
}

export function onIssueUpdated(
  cache: QueryClient,
  ws: string,
  copy: Partial<Issue> & { id: string },
  meta: IssueUpdateMeta = {},
): void {
  // Each reader sees only some of the blockers, depending on their access rights, so the blockers are refetched
  // instead.
  const patch = { ...copy }
  delete patch.blocked_by
  const { id, revision, project_id, parent_issue_id: newParent } = patch
  if (isDeleted(cache, ws, id) || refetchForUnversionedIssueEvent(cache, ws, id, revision)) return
  noteRevision(cache, ws, id, revision)

  const copies = issueEntryIndex(cache)
    .holding(ws, id)
    .flatMap((entry) => copiesIn(entry, id))
  const isLaterThanEvent = ({ revision: held = 0 }: Issue) => revision !== undefined && held > revision
  if (copies.length > 0 && copies.every(isLaterThanEvent)) return
  const isOlder = (held: Issue) => revision === undefined || isNewer(revision, held.revision)
  // What has changed can only be determined from a copy from before the change. A copy that already includes it would
  // hide that a list lacks the issue.
  const before = copies.filter(isOlder).toSorted((a, b) => (b.revision ?? 0) - (a.revision ?? 0))[0]
  const found = issueChangedDims(patch, before)
  const changed = {
    assignee: meta.assigneeChanged ?? found.assignee,
    project: meta.projectChanged ?? found.project,
    // Events always contain the status, even if it hasn't changed.
    status: meta.statusChanged ?? (before !== undefined && found.status),
  }

  const oldParents = new Set(copies.flatMap(({ parent_issue_id }) => parent_issue_id ?? []))
  const oldProjects = copies.map((held) => held.project_id ?? null)
  const { staleKeys } = applyIssueChange(cache, ws, id, patch, { changed, baseIssue: before, acceptCurrent: isOlder })
  invalidateStaleListKeys(cache, staleKeys)

  const statusOrProjectChanged = patch.status !== undefined || project_id !== undefined
  invalidateIssueDerivatives(cache, ws, { statusOrProjectChanged, refreshSidebar: false })
  invalidateSidebarListsForIssue(cache, ws, id, [...oldProjects, project_id])
  refresh(cache, issueKeys.tableAll(ws))

  const hasMoved = newParent !== undefined && (oldParents.size !== 1 || !oldParents.has(newParent ?? ''))
  if (hasMoved) refreshSubIssues(cache, ws, new Set([...oldParents, ...(newParent ? [newParent] : [])]))
  else if (oldParents.size > 0) {
    if (patch.status !== undefined || newParent) refresh(cache, issueKeys.childProgress(ws))
    refresh(cache, issueKeys.childrenByParentsAll(ws))
  }
  reconcileIssueFullSnapshotRevision(cache, ws, id, revision)
}

/** Handles the response to a write of this window. `written` contains the requested changes. */
export function onIssueSaved(cache: QueryClient, ws: string, saved: Issue, written: Partial<Issue>): void {
  const { id, revision } = saved
  if (isDeleted(cache, ws, id)) return
  noteRevision(cache, ws, id, revision)
  const { staleKeys } = applyIssueChange(cache, ws, id, saved, {
    changed: issueChangedDims(written, saved),
    baseIssue: saved,
    acceptCurrent: (held) => held.revision === undefined || isNewer(revision, held.revision),
  })
  reconcileIssueFullSnapshotRevision(cache, ws, id, revision)
  invalidateStaleListKeys(cache, staleKeys)
}

export function onIssueDeleted(cache: QueryClient, ws: string, issueId: string): void {
  cleanupDeletedIssueCaches(cache, ws, issueId)
  refresh(cache, issueKeys.duplicatesAll(ws))
}

export function onIssueDuplicateMarkChanged(
  cache: QueryClient,
  ws: string,
  issueId: string,
  duplicateOf: string | null | undefined,
  previously: string | null | undefined,
): void {
  if ((duplicateOf ?? null) === (previously ?? null)) return
  for (const id of [issueId, duplicateOf, previously]) if (id) refresh(cache, issueKeys.duplicates(ws, id))
}

export function refreshIssueUnread(cache: QueryClient, ws: string): void {
  refresh(cache, issueUnreadKeys.all(ws))
}
