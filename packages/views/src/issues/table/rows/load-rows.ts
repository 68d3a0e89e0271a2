import type { BranchRows } from '@quorvel/core/issues/surface/branches/fold-branch.ts'
import { PAGINATED_THRESHOLD } from '../../surface/paging/list-load-more-footer.tsx'
import type { TableBranches } from '../branches/use-table-branches.ts'

/** Stands where the table has not read everything, or tells that it has. */
export interface LoadMoreRowItem {
  kind: 'load_more'
  key: string
  state: 'loading' | 'has_more' | 'error' | 'end'
  depth: number
  total: number
  /** It ends a page, and stands for the next one. */
  isNextPage?: boolean
  /** Reads more, or tries again. */
  onLoad?: () => void
}

interface BranchPlace {
  key: string
  groupKey: string | null
  parentId: string | null
  depth: number
}

type Actions = TableBranches['actions']

/** For a branch that has no rows yet. */
export function rowInPlaceOf(
  { key, groupKey, parentId, depth }: BranchPlace,
  isAskedFor: boolean,
  { activateServerBranch }: Actions,
): LoadMoreRowItem {
  const row = { kind: 'load_more', depth, total: 0 } as const
  if (isAskedFor) return { ...row, key: `loading:${key}`, state: 'loading' }
  return { ...row, key: `activate:${key}`, state: 'has_more', onLoad: () => activateServerBranch(groupKey, parentId) }
}

export function rowAfterBranch(
  { key, depth }: BranchPlace,
  { rows, total, nextCursor, isError, isLoading }: BranchRows,
  { retryServerBranch, loadNextServerBranchPage }: Actions,
): LoadMoreRowItem | null {
  const row = { kind: 'load_more', depth, total } as const
  if (isError) return { ...row, key: `retry:${key}`, state: 'error', onLoad: () => retryServerBranch(key) }
  if (nextCursor === null)
    return total > PAGINATED_THRESHOLD && rows.length >= total ? { ...row, key: `end:${key}`, state: 'end' } : null
  // With its cursor in the key each page has a new row at its end, which loads the next one if it is seen at once.
  const state = isLoading ? 'loading' : 'has_more'
  return {
    ...row,
    key: `more:${key}:${nextCursor}`,
    state,
    isNextPage: true,
    onLoad: () => loadNextServerBranchPage(key),
  }
}

export function rowAfterGroups({ actions, ...read }: TableBranches): LoadMoreRowItem | null {
  const row = { kind: 'load_more', depth: 0, total: 0 } as const
  if (read.isLoadingGroups) return { ...row, key: 'loading:groups', state: 'loading' }
  if (read.hasGroupError) return { ...row, key: 'retry:groups', state: 'error', onLoad: actions.refetchServerGroups }
  if (!read.hasMoreGroups) return null
  const state = read.isLoadingMoreGroups ? 'loading' : 'has_more'
  return { ...row, key: 'more:groups', state, onLoad: actions.fetchNextServerGroupPage }
}
