import { beforeEach, expect, it } from 'vitest'
import { readStoredInboxFilters, useInboxFilterStore } from './inbox-filter-store.ts'
import { EMPTY_INBOX_FILTERS } from './inbox-filters.ts'

const store = useInboxFilterStore
const filters = () => store.getState().filtersByWorkspace['ws']
beforeEach(() => store.setState(store.getInitialState(), true))

it('keeps an entry only while it says something', () => {
  const { toggleStatusFilter, setFilterNegated, clearFilter, setReceived, setAgent } = store.getState()
  toggleStatusFilter('ws', 'todo')
  setFilterNegated('ws', 'status', true)
  toggleStatusFilter('ws', 'todo')
  expect(filters()).toEqual({ ...EMPTY_INBOX_FILTERS, negated: ['status'] })
  clearFilter('ws', 'status')
  expect(filters()).toBeUndefined()
  setReceived('ws', 'today')
  setAgent('ws', 'idle')
  setReceived('ws', 'today')
  setAgent('ws', 'idle')
  expect(store.getState().filtersByWorkspace).toEqual({})
})

it('leaves the state alone when nothing changes, and other workspaces always', () => {
  const { toggleActorFilter, setFilterNegated, clearPriorityFilters, clearIssueFieldFilters, clearFilters } =
    store.getState()
  toggleActorFilter('ws', 'member:ana')
  const before = store.getState()
  setFilterNegated('ws', 'actor', false)
  clearPriorityFilters('ws')
  clearIssueFieldFilters('ws')
  clearFilters('other')
  expect(store.getState()).toBe(before)
})

it('keeps the record of a workspace when another window has saved the same', () => {
  store.getState().toggleActorFilter('ws', 'member:ana')
  const held = filters()
  const saved = { ws: { ...held }, odd: { types: ['gossip'], negated: ['status'] }, none: 4 }
  const read = readStoredInboxFilters(saved, store.getState().filtersByWorkspace)
  expect(read).toEqual({ ws: held })
  expect(read['ws']).toBe(held)
})
