import type { IssueTableRowsPage } from '../../../types/issue-table.ts'
import type { Issue } from '../../../types/issue.ts'
import type { Cursor } from './cursor-state.ts'

export interface Branch {
  key: string
  /** False once a change has moved an issue elsewhere. It leaves the branch at once, before the server has said so. */
  belongs: (issue: Issue) => boolean
  /** The server's group, where that has another key. Null in a list without groups. */
  groupKey?: string | null
  /** Makes it the sub-issues of one issue. */
  parentId?: string | null
}

/** What a branch shows of its pages. */
export interface BranchRows {
  rows: readonly Issue[]
  /** Those of them that have sub-issues. Known only where the plan asks for the tree. */
  parents: ReadonlySet<string>
  /** How many the server counts. 0 until it has answered. */
  total: number
  /** Where the next page begins. Null at the end, and as long as nobody knows. */
  nextCursor: Cursor
  /** Somebody has asked for its rows. */
  isStarted: boolean
  isLoading: boolean
  isFetching: boolean
  isError: boolean
  /** Of the first page alone. A branch that joined a page later never counts as loading here. */
  isHeadLoading: boolean
  isHeadFetching: boolean
}

/** The part of a cache entry's state that matters here. */
export interface PageState {
  data: IssueTableRowsPage | undefined
  status: 'pending' | 'error' | 'success'
  fetchStatus: 'fetching' | 'paused' | 'idle'
  isInvalidated: boolean
}

export const NOT_ASKED: PageState = { data: undefined, status: 'pending', fetchStatus: 'idle', isInvalidated: false }

/** Whether each page begins where the one before it ends. Pages that have not arrived say nothing. */
export const isLinked = (cursors: readonly Cursor[], pages: readonly (IssueTableRowsPage | undefined)[]): boolean =>
  pages.every((page, n) => !page || n === cursors.length - 1 || page.next_cursor === cursors[n + 1])

export const isSameList = <T>(one: readonly T[], other: readonly T[]): boolean =>
  one === other || (one.length === other.length && one.every((item, n) => item === other[n]))

export interface SortedRows {
  own: readonly Issue[]
  /** Changed so that they belong elsewhere, while their page has not been read again. */
  strays: readonly Issue[]
  parents: ReadonlySet<string>
}

/** The rows of some pages, to which those of further pages can be added. */
export interface SortedPages extends SortedRows {
  pages: readonly IssueTableRowsPage[]
  belongs: Branch['belongs']
  /** The ids in `own`. Handed on to the result that adds pages, so each result can be continued only once. */
  met: Set<string>
}

/**
 * Rows can shift from one page to the next between two requests: each issue stands only where it is met first. Pages that were sorted
 * `before` are not gone through again, so the next one costs the same however many there are.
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
