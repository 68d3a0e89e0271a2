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
  /** Whether the user has reordered issues since the first pages were last fetched. */
  hasMoved: boolean
  isWriting: boolean
}

/** A failed refetch isn't repeated until the first page changes. */
export const hasTailFailed = ({ pages: [head], refetch }: BranchState): boolean =>
  refetch !== undefined && refetch.hasFailed && refetch.head === head?.data

/**
 * Decides what happens to the pages after the first one. They are refetched when the first page changes, because their
 * cursors become invalid. The old pages stay visible meanwhile, to keep the scroll position. After the user has
 * reordered issues, the old pages are dropped instead, because they would show the moved issue in its old place.
 */
export function tailStep(state: BranchState, { hasMoved, isWriting }: OwnWrites): 'keep' | 'drop' | 'refetch' {
  const { cursors, pages, refetch } = state
  const [head, ...tails] = pages
  if (!head || tails.length === 0) return 'keep'
  const isFetching = head.fetchStatus === 'fetching'
  const isWhole = isLinked(
    cursors,
    pages.map(({ data }) => data),
  )
  if (hasMoved && (isFetching || !isWriting || !isWhole)) return 'drop'
  if (!head.data || head.fetchStatus !== 'idle') return 'keep'
  if ((refetch && !refetch.hasFailed) || hasTailFailed(state)) return 'keep'
  // If the following pages don't continue the first one, they are refetched even if that one is already stale again.
  if (!isWhole) return 'refetch'
  const isStale = tails.some(
    ({ isInvalidated, status, fetchStatus }) => isInvalidated && status === 'success' && fetchStatus === 'idle',
  )
  return isStale && !head.isInvalidated ? 'refetch' : 'keep'
}
