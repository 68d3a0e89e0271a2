/*
 * Runs the actions of the view store slice against real Zustand stores and compares the state they
 * leave behind. Each case in the table starts from the defaults plus its own `from`, calls actions
 * taken from `getState()`, and names the fields it expects. The later tests cover what a single
 * result can't show: that actions without effect stay silent, that simple filters survive the way
 * into the rule tree and back, and that a list of one status ignores hidden statuses.
 */
import { expect, it, vi } from 'vitest'
import { createStore } from 'zustand'
import { createFilterCondition, createFilterGroup } from '../filters/filter-tree.ts'
import { createIssueStatusListStore } from './status-list-store.ts'
import { defaultViewState, type IssueViewState, type IssueViewStoreState } from './view-state.ts'
import { viewStoreSlice } from './view-store-slice.ts'

/**
 * `setState` merges into the defaults, so a case gives just the fields that matter to it and the
 * actions stay in place.
 */
const storeWith = (state: Partial<IssueViewState> = {}) => {
  const store = createStore<IssueViewStoreState>()(viewStoreSlice)
  store.setState(state)
  return store
}

const ana = { type: 'member', id: 'ana' } as const
const columns = ['title', 'status', 'priority', 'labels'].map((key) => ({ key }))
const keys = (names: string) => names.split(' ').map((key) => ({ key }))

it.each<{
  what: string
  from?: Partial<IssueViewState>
  act: (state: IssueViewStoreState) => void
  to: Partial<IssueViewState>
}>([
  {
    what: 'an actor is the same by type and id',
    from: { assigneeFilters: [{ ...ana }, { type: 'agent', id: 'ana' }] },
    // Passes a copy, so a comparison by reference would add a second entry. The agent with the
    // same id has to stay.
    act: ({ toggleAssigneeFilter }) => toggleAssigneeFilter({ ...ana }),
    to: { assigneeFilters: [{ type: 'agent', id: 'ana' }] },
  },
  {
    what: 'idle agents take the place of running ones',
    from: { agentRunningFilter: true },
    act: ({ toggleAgentIdleFilter }) => toggleAgentIdleFilter(),
    to: { agentRunningFilter: false, agentIdleFilter: true },
  },
  {
    what: 'the last value of a property takes its entry along',
    from: { propertyFilters: { size: [{ op: 'gt', value: '3' }], tags: ['red'] } },
    act: ({ togglePropertyFilter }) => togglePropertyFilter('size', { op: 'gt', value: '3' }),
    to: { propertyFilters: { tags: ['red'] } },
  },
  {
    what: 'clearing a dimension clears "nobody" and "is not" with it',
    from: { assigneeFilters: [ana], includeNoAssignee: true, negatedFilters: ['status', 'assignee'] },
    act: ({ clearFilterDimension }) => clearFilterDimension('assignee'),
    to: { assigneeFilters: [], includeNoAssignee: false, negatedFilters: ['status'] },
  },
  {
    what: 'a field comes back in the direction last chosen for it',
    // The first `setSortBy` falls back to "asc", then "desc" is remembered under `due_date`.
    // Sorting by priority in between leaves that entry alone, so the last call finds "desc" again.
    act({ setSortBy, setSortDirection }) {
      setSortBy('due_date')
      setSortDirection('desc')
      setSortBy('priority')
      setSortBy('due_date')
    },
    to: { sortBy: 'due_date', sortDirection: 'desc' },
  },
  {
    what: 'a column moved right lands after the other',
    from: { tableColumns: columns },
    // `status` goes from index 1 to index 3, the place that `labels` held, so the columns between
    // them move one to the left.
    act: ({ reorderTableColumn }) => reorderTableColumn('status', 'labels'),
    to: { tableColumns: keys('title priority labels status') },
  },
  {
    what: 'a column moved left lands before the other',
    from: { tableColumns: columns },
    act: ({ reorderTableColumn }) => reorderTableColumn('labels', 'status'),
    to: { tableColumns: keys('title labels status priority') },
  },
  {
    what: 'lanes are collapsed for their own grouping',
    from: { swimlaneGrouping: 'project' },
    act: ({ toggleSwimlaneCollapsed }) => toggleSwimlaneCollapsed('project:none'),
    to: { collapsedSwimlanes: { parent: [], project: ['project:none'], assignee: [] } },
  },
])('$what', ({ from, act, to }) => {
  const store = storeWith(from)
  act(store.getState())
  expect(store.getState()).toMatchObject(to)
})

it('tells nobody when nothing changes', () => {
  // Alternatives across two dimensions have no simple form, because simple filters of different
  // dimensions apply together. This makes `exitAdvancedFilter` below a call without effect.
  const twoOptions = createFilterGroup('any', [
    createFilterCondition('status', ['a']),
    createFilterCondition('label', ['b']),
  ])
  const store = storeWith({ advancedFilter: twoOptions })
  const heard = vi.fn()
  // Subscribes after the setup, so that the `setState` in `storeWith` isn't counted.
  store.subscribe(heard)
  const state = store.getState()
  // Zustand notifies subscribers as soon as `set` yields a new object, even one with equal
  // contents. A needless copy in one of these actions is enough to fail the test.
  state.toggleTableColumn('title')
  state.reorderTableColumn('title', 'status')
  state.reorderTableColumn('status', 'unknown')
  state.enterAdvancedFilter()
  state.exitAdvancedFilter()
  state.clearFilterDimension('property:unknown')
  state.clearFilterDimension('status')
  state.setFilterNegated('status', false)
  state.showStatus('todo')
  expect(heard).not.toHaveBeenCalled()
})

it('says the same in advanced mode and back, and leaves dates and agents alone', () => {
  const chosen: Partial<IssueViewState> = {
    statusFilters: ['todo'],
    assigneeFilters: [ana],
    includeNoAssignee: true,
    negatedFilters: ['status', 'label'],
    propertyFilters: { size: ['3'] },
    unreadFilter: true,
  }
  const store = storeWith(chosen)
  store.getState().enterAdvancedFilter()
  // The simple filters have moved into the tree, but `unreadFilter` keeps its own field.
  expect(store.getState()).toMatchObject({ statusFilters: [], propertyFilters: {}, unreadFilter: true })
  store.getState().exitAdvancedFilter()
  // "Is not" without selected values has no effect and is dropped.
  expect(store.getState()).toMatchObject({ ...chosen, negatedFilters: ['status'], advancedFilter: null })
  store.getState().clearFilters()
  expect(store.getState()).toMatchObject(defaultViewState())
})

// `cancelled` is hidden by default, so it shows that the store overrides `hiddenStatuses` after
// the slice has set its defaults.
it('lists one status whole, hidden or not', () => {
  const expected = { viewMode: 'list', statusFilters: ['cancelled'], hiddenStatuses: [], showSubIssues: true }
  expect(createIssueStatusListStore('cancelled').getState()).toMatchObject(expected)
})
