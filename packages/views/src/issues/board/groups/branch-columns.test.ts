/*
 * Checks how groups counted by the server become board columns, and how their pages are combined.
 * The functions are called directly with handmade descriptors and fake pages, so no server or
 * rendering is involved. The first two tests cover branchColumns, the last one branchPages.
 */
import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import type { IssueTableGroupDescriptor, IssueTableGroupValue } from '@quorvel/core/types/issue-table.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { expect, it, vi } from 'vitest'
import type { GroupLabels } from '../../grouping/group-labels.ts'
import { branchColumns, branchPages } from './branch-columns.ts'

/**
 * Just p1 is known, so that p2 can stand for a project that can't be looked up.
 */
const names = {
  getActorName: (type: string, id: string) => `${type} ${id}`,
  projectMap: new Map([['p1', { id: 'p1', title: 'Billing' } as Project]]),
  labels: { noAssignee: 'Unassigned', noProject: 'No project', unavailable: 'Not available' } as GroupLabels,
}
const group = (key: string, value: IssueTableGroupValue, count = 1): IssueTableGroupDescriptor => ({
  key,
  value,
  count,
})

it('keeps the order of the server, and adds nobody', () => {
  // The kinds of actor are mixed on purpose, so that sorting or grouping them would fail the test.
  // The system actor keeps its own column and id, but new issues there get no assignee.
  const columns = branchColumns(
    [
      group('assignee:squad:s1', { kind: 'assignee', actor: { type: 'squad', id: 's1' } }, 7),
      group('assignee:system:x', { kind: 'assignee', actor: { type: 'system', id: 'x' } }),
      group('assignee:member:m1', { kind: 'assignee', actor: { type: 'member', id: 'm1' } }),
    ],
    'assignee',
    names,
  )
  expect(columns).toMatchObject([
    { id: 'assignee:squad:s1', title: 'squad s1', totalCount: 7 },
    { id: 'assignee:system:x', title: 'Unassigned', createData: { assignee_type: null, assignee_id: null } },
    { id: 'assignee:member:m1', title: 'member m1' },
  ])
})

it('always has a column without a project, unless there is none at all', () => {
  const billing = group('project:p1', { kind: 'project', project_id: 'p1' }, 4)
  const hidden = group('project:p2', { kind: 'project', project_id: 'p2' }, 2)
  // The server sent no group for issues without a project. That column is added in front with a
  // count of 0, and the unknown p2 keeps its place and count.
  expect(branchColumns([billing, hidden], 'project', names)).toMatchObject([
    { id: 'project:none', title: 'No project', totalCount: 0 },
    { id: 'project:p1', title: 'Billing', totalCount: 4 },
    { id: 'project:p2', title: 'Not available', totalCount: 2 },
  ])
  expect(branchColumns([], 'project', names)).toEqual([])
})

it('reads everything that is no option of a property into the column without a value', () => {
  // Each page gets its own mocks, so that calls can be counted page by page.
  const page = (total: number, more: Partial<BranchPagination> = {}): BranchPagination => ({
    total,
    loaded: 1,
    hasMore: false,
    isLoading: false,
    isFetching: false,
    isError: false,
    loadMore: vi.fn(),
    retry: vi.fn(),
    ...more,
  })
  const value = (key: string, state: 'value' | 'unset' | 'unavailable', held?: unknown) =>
    group(key, { kind: 'property', property_id: 'area', value_state: state, value: held })
  const pages = {
    field: page(3),
    unset: page(5, { hasMore: true }),
    many: page(2, { isError: true }),
    removed: page(4, { hasMore: true, isFetching: true }),
  }
  // Three of the four values end up in "none": one is unset, one is a list instead of a single
  // string, and one isn't among the options.
  const merged = branchPages(
    [
      value('field', 'value', 'field'),
      value('unset', 'unset'),
      value('many', 'value', ['field', 'office']),
      value('removed', 'value', 'an option that was removed'),
    ],
    new Map(Object.entries(pages)),
    new Set(['field', 'office']),
  )
  // A column with a single group gets the very same page object, not a merged copy.
  expect(merged.get('property:area:field')).toBe(pages.field)
  const none = merged.get('property:area:none')!
  // The total is 5 + 2 + 4 = 11, and 1 + 1 + 1 = 3 are loaded. A flag is true as soon as one of
  // the three pages has it.
  expect(none).toMatchObject({ total: 11, loaded: 3, hasMore: true, isLoading: false, isFetching: true, isError: true })
  none.loadMore()
  none.retry()
  // The page "many" has nothing more to load, so loadMore skips it.
  expect([pages.unset, pages.many, pages.removed].map(({ loadMore }) => vi.mocked(loadMore).mock.calls.length)).toEqual(
    [1, 0, 1],
  )
  // Retrying reaches the failed page and leaves the others alone.
  expect(pages.many.retry).toHaveBeenCalledOnce()
  expect(pages.unset.retry).not.toHaveBeenCalled()
})
