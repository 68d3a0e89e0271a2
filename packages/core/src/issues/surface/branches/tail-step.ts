import type { IssueTableRowsPage } from '../../../types/issue-table.ts'
import type { Cursor } from './cursor-state.ts'
import { isLinked, type PageState } from './fold-branch.ts'

/** A refetch of all pages after the first one. */
export interface TailRefetch {
  /** The first page that the others must continue. */
  head: IssueTableRowsPage
  hasFailed: boolean
}

/** The wanted pages of one branch. */
export interface BranchState {
  cursors: readonly Cursor[]
  /** The state of each page, in the same order. */
  pages: readonly PageState[]
  refetch: TailRefetch | undefined
}

/** A failed refetch isn't repeated until the first page changes. */
export const hasTailFailed = ({ pages: [head], refetch }: BranchState): boolean =>
  refetch !== undefined && refetch.hasFailed && refetch.head === head?.data

/**
 * Decides what happens to the pages after the first one. They are refetched when the first page changes, because their
 * cursors become invalid. The old pages stay visible meanwhile, to keep the scroll position.
 */
export function needsTailRefetch(state: BranchState): boolean {
  const { cursors, pages, refetch } = state
  const [head, ...tails] = pages
  if (!head?.data || tails.length === 0 || head.fetchStatus !== 'idle') return false
  if ((refetch && !refetch.hasFailed) || hasTailFailed(state)) return false
  const isWhole = isLinked(
    cursors,
    pages.map(({ data }) => data),
  )
  // If the following pages don't continue the first one, they are refetched even if that one is already stale again.
  if (!isWhole) return true
  const isStale = tails.some(
    ({ isInvalidated, status, fetchStatus }) => isInvalidated && status === 'success' && fetchStatus === 'idle',
  )
  return isStale && !head.isInvalidated
}
