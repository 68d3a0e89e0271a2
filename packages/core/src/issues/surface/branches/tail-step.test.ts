import { expect, it } from 'vitest'
import type { IssueTableRowsPage } from '../../../types/issue-table.ts'
import type { PageState } from './fold-branch.ts'
import { needsTailRefetch, type TailRefetch } from './tail-step.ts'

const pageTo = (next_cursor: string | null): IssueTableRowsPage => ({
  rows: [],
  total: 0,
  next_cursor,
  query_fingerprint: 'f',
  group_key: null,
  parent_id: null,
})
const loaded = (data: IssueTableRowsPage, changes: Partial<PageState> = {}): PageState => ({
  data,
  status: 'success',
  fetchStatus: 'idle',
  isInvalidated: false,
  ...changes,
})
const head = pageTo('a')
/** A first page that the loaded second one, which starts at "a", doesn't continue. */
const moved = pageTo('b')
const fetching = { fetchStatus: 'fetching', isInvalidated: true } as const
const stale = { isInvalidated: true }

interface Case {
  when: string
  first: PageState
  second?: Partial<PageState>
  refetch?: TailRefetch
  isRefetched: boolean
}

it.each<Case>([
  { when: 'nothing has changed', first: loaded(head), isRefetched: false },
  { when: 'the first page is being fetched', first: loaded(head, fetching), second: stale, isRefetched: false },
  { when: 'the first page is about to be fetched', first: loaded(head, stale), second: stale, isRefetched: false },
  { when: 'only the second page is stale', first: loaded(head), second: stale, isRefetched: true },
  { when: 'the second page is stale and being fetched', first: loaded(head), second: fetching, isRefetched: false },
  { when: 'the first page leads elsewhere', first: loaded(moved), isRefetched: true },
  { when: 'it leads elsewhere and is stale again', first: loaded(moved, stale), isRefetched: true },
  {
    when: 'the refetch is running',
    first: loaded(moved),
    refetch: { head, hasFailed: false },
    isRefetched: false,
  },
  {
    when: 'the refetch has failed',
    first: loaded(moved),
    refetch: { head: moved, hasFailed: true },
    isRefetched: false,
  },
  {
    when: 'the first page has changed since the refetch failed',
    first: loaded(moved),
    refetch: { head, hasFailed: true },
    isRefetched: true,
  },
])('refetches the pages after the first one: $isRefetched, when $when', ({ first, second, refetch, isRefetched }) => {
  const pages = [first, loaded(pageTo(null), second)]
  expect(needsTailRefetch({ cursors: [null, 'a'], pages, refetch })).toBe(isRefetched)
})

it('has nothing to refetch for a branch with one page or none', () => {
  expect(needsTailRefetch({ cursors: [], pages: [], refetch: undefined })).toBe(false)
  expect(needsTailRefetch({ cursors: [null], pages: [loaded(moved)], refetch: undefined })).toBe(false)
})
