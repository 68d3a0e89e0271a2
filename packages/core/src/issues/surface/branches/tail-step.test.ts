import { expect, it } from 'vitest'
import type { IssueTableRowsPage } from '../../../types/issue-table.ts'
import type { PageState } from './fold-branch.ts'
import { tailStep, type OwnWrites, type TailRefetch } from './tail-step.ts'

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
  writes?: Partial<OwnWrites>
  refetch?: TailRefetch
  step: ReturnType<typeof tailStep>
}

it.each<Case>([
  { when: 'nothing has changed', first: loaded(head), step: 'keep' },
  { when: 'the first page is being fetched', first: loaded(head, fetching), second: stale, step: 'keep' },
  { when: 'the first page is about to be fetched', first: loaded(head, stale), second: stale, step: 'keep' },
  { when: 'only the second page is stale', first: loaded(head), second: stale, step: 'refetch' },
  { when: 'the second page is stale and being fetched', first: loaded(head), second: fetching, step: 'keep' },
  { when: 'the first page leads elsewhere', first: loaded(moved), step: 'refetch' },
  { when: 'it leads elsewhere and is stale again', first: loaded(moved, stale), step: 'refetch' },
  {
    when: 'the refetch is running',
    first: loaded(moved),
    refetch: { head, hasFailed: false },
    step: 'keep',
  },
  {
    when: 'the refetch has failed',
    first: loaded(moved),
    refetch: { head: moved, hasFailed: true },
    step: 'keep',
  },
  {
    when: 'the first page has changed since the refetch failed',
    first: loaded(moved),
    refetch: { head, hasFailed: true },
    step: 'refetch',
  },
  {
    when: 'this window’s move is still being saved',
    first: loaded(head, stale),
    second: stale,
    writes: { hasMoved: true, isWriting: true },
    step: 'keep',
  },
  {
    when: 'the first page is fetched after this window’s move',
    first: loaded(head, fetching),
    writes: { hasMoved: true, isWriting: true },
    step: 'drop',
  },
  { when: 'this window’s move is saved', first: loaded(head), writes: { hasMoved: true }, step: 'drop' },
  {
    when: 'this window moves an issue during a refetch',
    first: loaded(moved),
    writes: { hasMoved: true, isWriting: true },
    refetch: { head: moved, hasFailed: false },
    step: 'drop',
  },
])('$step: $when', ({ first, second, writes, refetch, step }) => {
  const pages = [first, loaded(pageTo(null), second)]
  const state = { cursors: [null, 'a'], pages, refetch }
  expect(tailStep(state, { hasMoved: false, isWriting: false, ...writes })).toBe(step)
})

it('has nothing to decide for a branch with one page or none', () => {
  const writes = { hasMoved: true, isWriting: false }
  expect(tailStep({ cursors: [], pages: [], refetch: undefined }, writes)).toBe('keep')
  expect(tailStep({ cursors: [null], pages: [loaded(moved)], refetch: undefined }, writes)).toBe('keep')
})
