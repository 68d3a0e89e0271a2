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

export interface OwnWrites {
  /** Whether this window has changed issues since the first pages were last fetched. */
  hasWritten: boolean
  isWriting: boolean
}

/** A failed refetch isn't repeated until the first page changes. */
export const hasTailFailed = ({ pages: [head], refetch }: BranchState): boolean =>
  refetch !== undefined && refetch.hasFailed && refetch.head === head?.data

/**
 * Decides what happens to the pages after the first one. Their cursors become invalid when the first page changes.
 * After a change in this window they are dropped, because the old ones would hide it. After changes by others they are
 * refetched, and the old ones stay visible until then, so that the scroll position is kept.
 */
export function tailStep(state: BranchState, { hasWritten, isWriting }: OwnWrites): 'keep' | 'drop' | 'refetch' {
  const { cursors, pages, refetch } = state
  const [head, ...tails] = pages
  if (!head || tails.length === 0) return 'keep'
  const isFetching = head.fetchStatus === 'fetching'
  const isWhole = isLinked(
    cursors,
    pages.map(({ data }) => data),
  )
  if (hasWritten && (isFetching || !isWriting || !isWhole)) return 'drop'
  if (!head.data || head.fetchStatus !== 'idle') return 'keep'
  if ((refetch && !refetch.hasFailed) || hasTailFailed(state)) return 'keep'
  // If the following pages don't continue the first one, they are refetched even if that one is already stale again.
  if (!isWhole) return 'refetch'
  const isStale = tails.some(
    ({ isInvalidated, status, fetchStatus }) => isInvalidated && status === 'success' && fetchStatus === 'idle',
  )
  return isStale && !head.isInvalidated ? 'refetch' : 'keep'
}
