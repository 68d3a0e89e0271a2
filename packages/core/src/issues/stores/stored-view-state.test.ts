/*
 * Checks how stored view settings are read back: unusable values fall back to the defaults, old
 * forms are translated, and what was written can be read again. The table feeds raw values into
 * `mergeViewStatePersisted` on top of a fresh `defaultViewState()`, so the cases share no state.
 * Two further tests cover folding property filters into a rule tree and the round trip through
 * `persistedViewState` and JSON.
 */
import { expect, it } from 'vitest'
import { createFilterCondition, createFilterGroup, type FilterGroup } from '../filters/filter-tree.ts'
import { mergeViewStatePersisted, persistedViewState } from './stored-view-state.ts'
import { defaultViewState, type IssueViewState } from './view-state.ts'

/**
 * The top level is "any", so a property filter can't join it: as a third child it would be one
 * more alternative, although it has to hold in addition.
 */
const anyOfTwo = createFilterGroup('any', [
  createFilterGroup('all', [createFilterCondition('status', ['todo'])]),
  createFilterCondition('priority', ['high']),
])
/**
 * With "all" at the top, a property condition can become another child and still has to hold
 * together with the first.
 */
const allOfOne = createFilterGroup('all', [createFilterCondition('status', ['todo'])])

// In the first case `hiddenStatuses` is missing, so `started` expands to its three statuses, while
// `qa` is no category and stays. The second case has `hiddenStatuses`, so the same word counts as
// a status key.
it.each<{ when: string; stored: unknown; reads: Partial<IssueViewState> }>([
  {
    when: 'statuses were hidden by category',
    stored: { hiddenStatusCategories: ['completed', 'closed'], listCollapsedStatuses: ['started', 'qa'] },
    reads: {
      hiddenStatuses: ['done', 'cancelled'],
      listCollapsedStatuses: ['in_progress', 'in_review', 'blocked', 'qa'],
    },
  },
  {
    when: 'a status of today has the name of a category',
    stored: { hiddenStatuses: ['started'], listCollapsedStatuses: ['started'] },
    reads: { hiddenStatuses: ['started'], listCollapsedStatuses: ['started'] },
  },
  {
    when: 'columns repeat',
    stored: { tableColumns: [{ key: 'title' }, { key: 'status' }, { key: 'title' }, { key: 'status', width: 200 }] },
    reads: { tableColumns: [{ key: 'title' }, { key: 'status', width: 200 }] },
  },
  {
    when: 'the title column is missing',
    stored: { tableColumns: [{ key: 'status' }, { width: 3 }, null] },
    reads: { tableColumns: [{ key: 'title' }, { key: 'status' }] },
  },
  {
    when: 'a direction is none',
    stored: { sortDirections: { title: 'up', priority: 'desc' } },
    reads: { sortDirections: { updated_at: 'desc', priority: 'desc' } },
  },
  {
    when: 'agents are asked to run and to be idle',
    stored: { agentRunningFilter: true, agentIdleFilter: true },
    reads: { agentRunningFilter: true, agentIdleFilter: false },
  },
  {
    when: 'values repeat or are unknown',
    stored: {
      dueDateFilters: ['today', 'today', 'yesterday'],
      relationFilters: ['admired', 'blocked'],
      negatedFilters: ['status', 'mood'],
      propertyFilters: { size: ['3', '3', { op: '~', value: '3' }], gone: [], broken: 'red' },
    },
    reads: {
      dueDateFilters: ['today'],
      relationFilters: ['blocked'],
      negatedFilters: ['status'],
      propertyFilters: { size: ['3'] },
    },
  },
  {
    when: 'nothing in it is what it should be',
    stored: {
      statusFilters: null,
      assigneeFilters: [null, { type: 'ghost', id: '1' }],
      viewMode: 'cinema',
      grouping: 7,
      sortBy: null,
      showSubIssues: 'no',
      cardProperties: ['priority'],
      swimlaneOrders: { parent: 3 },
      hiddenStatuses: {},
      tableColumns: 'all',
      advancedFilter: { type: 'group', children: 'none' },
      propertyFilters: ['size'],
      unreadFilter: 1,
    },
    reads: defaultViewState(),
  },
  { when: 'it is no record', stored: 'board', reads: defaultViewState() },
  { when: 'a hand-made order runs backwards', stored: { sortBy: 'position' }, reads: { sortDirection: 'asc' } },
  {
    when: 'property filters stand beside a tree that can’t take them',
    stored: { advancedFilter: anyOfTwo, propertyFilters: { size: ['3'] } },
    reads: { advancedFilter: anyOfTwo, propertyFilters: { size: ['3'] } },
  },
])('reads a stored view where $when', ({ stored, reads }) => {
  // `toMatchObject` ignores properties that a case doesn't name, but lists have to agree in length
  // and order, which proves that duplicates are gone.
  expect(mergeViewStatePersisted(stored, defaultViewState())).toMatchObject(reads)
})

it('takes property filters into the tree, the only form on screen', () => {
  const stored = { advancedFilter: allOfOne, propertyFilters: { size: ['3'] } }
  const { advancedFilter, propertyFilters } = mergeViewStatePersisted(stored, defaultViewState())
  expect((advancedFilter as FilterGroup).children).toMatchObject([{ field: 'status' }, { field: 'property:size' }])
  // `toMatchObject({})` would also accept a leftover `size` entry, so this needs `toEqual`.
  expect(propertyFilters).toEqual({})
})

it('keeps all but the date range and the search, and reads back what it kept', () => {
  // The overridden values differ from the defaults, so a field lost on the way would come back as
  // its default and fail the comparison.
  const state: IssueViewState = {
    ...defaultViewState(),
    dateFilter: { field: 'created_at', from: '2026-01-01', to: '2026-01-02' },
    viewMode: 'table',
    grouping: 'property:size',
    tableSearch: 'ferry',
    tableGrouping: 'project',
    assigneeFilters: [{ type: 'squad', id: 's1' }],
    cardPropertyIds: ['size'],
    swimlaneOrders: { parent: ['a'], project: [], assignee: ['member:me'] },
    tableCalculation: 'sum',
  }
  // Goes through text as stored data does, so the result shares no objects with `state`.
  const kept = JSON.parse(JSON.stringify(persistedViewState(state)))
  expect(mergeViewStatePersisted(kept, defaultViewState())).toEqual({ ...state, dateFilter: null, tableSearch: '' })
})
