import { isRecord } from '../../lib/is-record.ts'
import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { interruptFetches, refresh } from '../../cache/entries.ts'
import { hashQueryKey } from '../../cache/hash-query-key.ts'
import { invalidateProjectProgress } from '../../projects/refreshes.ts'
import { issueKeys, NO_PROJECT_SIDEBAR_SOURCE, projectSidebarSource } from '../keys.ts'
import { issueEntryIndex } from './entry-index.ts'

/** List keys contain their sort as a separate segment, table queries inside the query. */
export const queryKeyHasSort = (key: QueryKey, field: string): boolean =>
  key.filter(isRecord).some(({ sort_by, sort }) => sort_by === field || (isRecord(sort) && sort['field']) === field)

const isSortedByActivity = (key: QueryKey) => queryKeyHasSort(key, 'last_activity')
const isSortedByUpdate = (key: QueryKey) => queryKeyHasSort(key, 'updated_at')

export const invalidateLastActivitySortedIssueLists = (cache: QueryClient, ws: string): void =>
  refresh(cache, issueKeys.all(ws), { only: isSortedByActivity })

export const invalidateUpdatedAtSortedIssueLists = (cache: QueryClient, ws: string): void =>
  refresh(cache, issueKeys.all(ws), { only: isSortedByUpdate })

const isPropertyWindow = (key: QueryKey) =>
  key.filter(isRecord).some(({ properties, sort_by }) => {
    const isFiltered = typeof properties === 'object' && properties !== null && Object.keys(properties).length > 0
    return isFiltered || (typeof sort_by === 'string' && sort_by.startsWith('property:'))
  })

/** Refetches windows whose rows or order depend on custom properties. */
export const invalidatePropertyWindowQueries = (cache: QueryClient, ws: string): void =>
  refresh(cache, issueKeys.all(ws), { only: isPropertyWindow })

const isLabelWindow = (key: QueryKey) =>
  key.filter(isRecord).some(({ label_ids }) => Array.isArray(label_ids) && label_ids.length > 0)

/**
 * Refetches everything that the server sorts or filters by labels. Call it only after the server has confirmed the
 * change.
 */
export function invalidateIssueLabelDerivatives(cache: QueryClient, ws: string): void {
  invalidateGroupsOfIssues(cache, ws)
  refresh(cache, issueKeys.flatAll(ws), { only: isLabelWindow })
}

/** Refetches entries in which a part of an issue can affect its position or group. */
export function invalidateGroupsOfIssues(cache: QueryClient, ws: string): void {
  const { childrenAll, childrenByParentsAll, myAll, assigneeGroupsAll, tableAll } = issueKeys
  for (const family of [childrenAll, childrenByParentsAll, myAll, assigneeGroupsAll, tableAll])
    refresh(cache, family(ws))
}

/** Refetches every list that an issue may have entered or left. */
export function refreshIssueCollections(cache: QueryClient, ws: string): void {
  const { list, myAll, flatAll, tableAll, assigneeGroupsAll, projectGanttAll, sidebarAll } = issueKeys
  for (const family of [list, myAll, flatAll, tableAll, assigneeGroupsAll, projectGanttAll, sidebarAll])
    refresh(cache, family(ws))
  invalidateProjectProgress(cache, ws)
}

/** Refetches the sub-issues of these parents and their progress counts. */
export function refreshSubIssues(cache: QueryClient, ws: string, parentIds: ReadonlySet<string>): void {
  if (parentIds.size === 0) return
  for (const parentId of parentIds) refresh(cache, issueKeys.children(ws, parentId))
  refresh(cache, issueKeys.childProgress(ws))
  refresh(cache, issueKeys.childrenByParentsAll(ws))
}

/**
 * Refetches data that the server groups, schedules or counts. Without `refreshSidebar`, the sidebar is only refetched
 * if status or project changed.
 */
export function invalidateIssueDerivatives(
  cache: QueryClient,
  ws: string,
  {
    statusOrProjectChanged,
    refreshSidebar = statusOrProjectChanged,
  }: { statusOrProjectChanged: boolean; refreshSidebar?: boolean },
): void {
  const { assigneeGroupsAll, myAssigneeGroupsAll, projectGanttAll, sidebarAll } = issueKeys
  for (const family of [assigneeGroupsAll, myAssigneeGroupsAll, projectGanttAll]) refresh(cache, family(ws))
  if (statusOrProjectChanged) invalidateProjectProgress(cache, ws)
  if (refreshSidebar) refresh(cache, sidebarAll(ws))
}

/**
 * Refetches the sidebar lists that contain the issue, that it may enter, and those whose filter only the server can
 * apply.
 */
export function invalidateSidebarListsForIssue(
  cache: QueryClient,
  ws: string,
  issueId: string,
  projectIds: readonly (string | null | undefined)[],
): void {
  const index = issueEntryIndex(cache)
  const holding = new Set(index.holding(ws, issueId))
  const projects = new Set(
    projectIds.flatMap((id) => (id === undefined ? [] : id ? projectSidebarSource(id) : NO_PROJECT_SIDEBAR_SOURCE)),
  )
  for (const entry of index.ofKind(ws, 'sidebar')) {
    const { queryKey } = entry.query
    const source = queryKey[3]
    if (typeof source !== 'string') continue
    const isFiltered = source.startsWith('view:') || source.startsWith('builtin:')
    if (isFiltered || projects.has(source) || holding.has(entry)) refresh(cache, queryKey, { exact: true })
  }
}

/** Refetches each of these entries once. */
export function invalidateStaleListKeys(cache: QueryClient, keys: readonly QueryKey[]): void {
  for (const key of new Map(keys.map((stale) => [hashQueryKey(stale), stale])).values()) {
    // Cancels a running request for notifications, because its response may be from before the change.
    if (key[0] === 'inbox') interruptFetches(cache, [key])
    refresh(cache, key, { exact: true })
  }
}
