import type { BranchRows } from '@quorvel/core/issues/surface/branches/fold-branch.ts'
import { PAGINATED_THRESHOLD } from '../../surface/paging/list-load-more-footer.tsx'
import type { TableBranches } from '../branches/use-table-branches.ts'

/** A row that loads more, shows an error, or tells that a branch is empty. */
export interface LoadMoreRowItem {
  kind: 'load_more'
  key: string
  state: 'loading' | 'has_more' | 'error' | 'end'
  depth: number
  total: number
  /** Whether the row follows a loaded page. It then loads the next page when it becomes visible. */
  isNextPage?: boolean
  /** Loads more rows or retries. */
  onLoad?: () => void
}

interface BranchPlace {
  key: string
  groupKey: string | null
  parentId: string | null
  depth: number
}

type Actions = TableBranches['actions']

/** Returns the row for a branch that has no rows yet. */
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
  // The key contains the cursor, so that each page gets a new row at its end. If it is visible at once, it loads the next page.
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
