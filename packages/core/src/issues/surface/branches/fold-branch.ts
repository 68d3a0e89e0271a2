import type { IssueTableRowsPage } from '../../../types/issue-table.ts'
import type { Issue } from '../../../types/issue.ts'
import type { Cursor } from './cursor-state.ts'

export interface Branch {
  key: string
  /**
   * Returns false if a change has moved an issue to another branch. It is then hidden here before the server has
   * confirmed.
   */
  belongs: (issue: Issue) => boolean
  /** The server's key for the branch's group, if it differs from `key`. Null in a list without groups. */
  groupKey?: string | null
  /** Set for a branch with the sub-issues of one issue. */
  parentId?: string | null
}

/** The rows and loading state of a branch. */
export interface BranchRows {
  rows: readonly Issue[]
  /** The rows that have sub-issues. Empty unless the plan requests the tree. */
  parents: ReadonlySet<string>
  /** The server's total. 0 until it has responded. */
  total: number
  /** The cursor of the next page. Null at the end, and while it is unknown. */
  nextCursor: Cursor
  /** Whether the branch's rows have been requested. */
  isStarted: boolean
  isLoading: boolean
  isFetching: boolean
  isError: boolean
  /** Refers to the first page of the query only. A branch that was added later never counts as loading here. */
  isHeadLoading: boolean
  isHeadFetching: boolean
}

/** The relevant part of a cache entry's state. */
export interface PageState {
  data: IssueTableRowsPage | undefined
  status: 'pending' | 'error' | 'success'
  fetchStatus: 'fetching' | 'paused' | 'idle'
  isInvalidated: boolean
}

export const NOT_ASKED: PageState = { data: undefined, status: 'pending', fetchStatus: 'idle', isInvalidated: false }

/** Whether each page starts where the previous one ends. Pages that haven't loaded are skipped. */
export const isLinked = (cursors: readonly Cursor[], pages: readonly (IssueTableRowsPage | undefined)[]): boolean =>
  pages.every((page, n) => !page || n === cursors.length - 1 || page.next_cursor === cursors[n + 1])

export const isSameList = <T>(one: readonly T[], other: readonly T[]): boolean =>
  one === other || (one.length === other.length && one.every((item, n) => item === other[n]))

export interface SortedRows {
  own: readonly Issue[]
  /** Issues that a change has moved to another branch, and that haven't been refetched yet. */
  strays: readonly Issue[]
  parents: ReadonlySet<string>
}

/** The rows of some pages. More pages can be added to them with `sortRows`. */
export interface SortedPages extends SortedRows {
  pages: readonly IssueTableRowsPage[]
  belongs: Branch['belongs']
  /**
   * The ids in `own`. This set is passed on to the next result and mutated, so each result can be continued only once.
   */
  met: Set<string>
}

/**
 * Rows can move to the next page between two requests, so each issue is shown only at its first position. Pages in
 * `before` aren't processed again, so adding a page always takes the same time.
 */
export function sortRows(
  pages: readonly IssueTableRowsPage[],
  belongs: Branch['belongs'],
  sameAsBefore: (issue: Issue) => Issue,
  before?: SortedPages,
): SortedPages {
  const held = before?.belongs === belongs && before.pages.every((page, n) => page === pages[n]) ? before : undefined
  if (held?.pages.length === pages.length) return held
  const [own, met, parents] = [held?.own.slice() ?? [], held?.met ?? new Set<string>(), new Set(held?.parents)]
  const strays = new Map(held?.strays.map((issue) => [issue.id, issue]))
  for (const { rows } of pages.slice(held?.pages.length))
    for (const { issue, direct_child_count: children } of rows) {
      if (children > 0) parents.add(issue.id)
      if (!belongs(issue)) {
        if (!strays.has(issue.id)) strays.set(issue.id, sameAsBefore(issue))
      } else if (!met.has(issue.id)) {
        met.add(issue.id)
        own.push(sameAsBefore(issue))
      }
    }
  return { pages, belongs, met, own, strays: [...strays.values()], parents }
}
