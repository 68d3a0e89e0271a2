import { useCallback, useState } from 'react'
import { shallow } from 'zustand/shallow'
import type { BranchPagination } from '../branch-pagination.ts'
import type { BranchReader } from './branch-reader.ts'
import type { BranchRows } from './fold-branch.ts'

const notRead: BranchRows = {
  rows: [],
  parents: new Set(),
  total: 0,
  nextCursor: null,
  isStarted: false,
  isLoading: false,
  isFetching: false,
  isError: false,
  isHeadLoading: false,
  isHeadFetching: false,
}

/** While the first page is loading, the server's count is all that is known of a branch. */
const hasMoreRows = ({ isLoading, rows, nextCursor }: BranchRows, total: number) =>
  isLoading && rows.length === 0 ? total > 0 : nextCursor !== null

/**
 * Returns the same record for a branch until its values change, so that one busy column doesn't rerender all others.
 * `canStart` is for branches that load nothing until a view requests their rows. A branch to which an issue was moved can
 * always start, because the issue would disappear when its old branch is refetched first.
 */
export function usePaginationOf(reader: BranchReader) {
  const [held] = useState(() => new Map<string, BranchPagination>())
  return useCallback(
    (key: string, branch: BranchRows = notRead, total = branch.rows.length, canStart = false) => {
      const before = held.get(key)
      const next: BranchPagination = {
        total,
        loaded: branch.rows.length,
        hasMore: branch.isStarted ? hasMoreRows(branch, total) : canStart || branch.rows.length > 0,
        isLoading: branch.isLoading,
        isFetching: branch.isFetching,
        isError: branch.isError,
        loadMore: before?.loadMore ?? (() => reader.loadMore(key)),
        retry: before?.retry ?? (() => reader.retry(key)),
      }
      if (before && shallow(before, next)) return before
      held.set(key, next)
      return next
    },
    [held, reader],
  )
}
