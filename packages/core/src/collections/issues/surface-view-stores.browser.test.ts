import { beforeEach, expect, it } from 'vitest'
import { setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import type { IssueView } from '../../api/endpoints/views.ts'
import {
  clearIssueSurfaceViewState,
  expectedViewRevision,
  getIssueSurfaceViewStore,
  resetToSavedView,
  restartFromView,
  followSavedView,
} from './surface-view-stores.ts'

const switchTo = async (slug: string | null) => {
  setCurrentWorkspace(slug, slug)
  await Promise.resolve()
}
const stateOf = (surfaceKey: string) => getIssueSurfaceViewStore(surfaceKey).getState()
const nameOf = (surfaceKey: string) => `quorvel_issue_surface:${surfaceKey}:acme`

const view = {
  id: '1',
  revision: 4,
  query: { statusFilters: ['todo'], labelFilters: null },
  display: { viewMode: 'table' },
} as unknown as IssueView

beforeEach(async () => {
  await switchTo(null)
  localStorage.clear()
  await switchTo('acme')
})

it('keeps each page’s view by itself, so that another window’s pages stay as they were left', () => {
  localStorage.setItem(nameOf('project:other'), JSON.stringify({ state: { viewMode: 'table' }, version: 1 }))
  stateOf('workspace:all').setViewMode('list')
  expect(JSON.parse(localStorage.getItem(nameOf('workspace:all'))!).state.viewMode).toBe('list')
  expect(stateOf('project:other').viewMode).toBe('table')
})

it('shows nothing of one workspace in another', async () => {
  stateOf('workspace:all').toggleProjectFilter('of acme')
  await switchTo('other')
  expect(stateOf('workspace:all').projectFilters).toEqual([])
  await switchTo('acme')
  expect(stateOf('workspace:all').projectFilters).toEqual(['of acme'])
})

it('opens a saved view as it was defined, and later as it was left', () => {
  followSavedView(view)
  expect(stateOf('view:1')).toMatchObject({ viewMode: 'table', statusFilters: ['todo'], labelFilters: [] })
  stateOf('view:1').toggleStatusFilter('todo')
  followSavedView(view)
  expect(stateOf('view:1').statusFilters).toEqual([])

  clearIssueSurfaceViewState('view:1')
  expect(localStorage.getItem(nameOf('view:1'))).toBeNull()
})

it('follows a colleague’s changes of a view until the person has changed the page', () => {
  followSavedView(view)
  stateOf('view:1').setDateFilter({ field: 'created_at', from: '2026-01-01', to: '2026-01-31' })
  const theirs = { ...view, query: { statusFilters: ['done'] }, revision: 5 }
  followSavedView(theirs)
  expect(stateOf('view:1')).toMatchObject({ statusFilters: ['done'], dateFilter: { from: '2026-01-01' } })
  expect(expectedViewRevision({ ...theirs, revision: 6 })).toBe(6)
  stateOf('view:1').togglePriorityFilter('high')
  followSavedView({ ...view, revision: 7 })
  expect(stateOf('view:1')).toMatchObject({ statusFilters: ['done'], priorityFilters: ['high'] })
})

it('expects the revision from which the page started, unless the view has only been renamed since', () => {
  followSavedView(view)
  const renamed = { ...view, name: 'Hail', revision: 5 }
  const theirs = { ...renamed, query: { statusFilters: ['done'] }, revision: 6 }
  expect([view, renamed, theirs].map(expectedViewRevision)).toEqual([4, 5, 4])
  // The person was told of the newer version, and saves again.
  restartFromView('1', undefined)
  expect(expectedViewRevision(theirs)).toBe(6)
  restartFromView('1', theirs)
  expect(expectedViewRevision({ ...view, revision: 7 })).toBe(6)
})

it('discards changes in favour of a colleague’s newer definition, and later saves expect its revision', () => {
  followSavedView(view)
  stateOf('view:1').togglePriorityFilter('high')
  const theirs = { ...view, query: { statusFilters: ['done'] }, revision: 5 }
  resetToSavedView(theirs)
  expect(stateOf('view:1')).toMatchObject({ statusFilters: ['done'], priorityFilters: [], viewMode: 'table' })
  expect(expectedViewRevision({ ...view, revision: 6 })).toBe(5)
})

it('brings settings that nobody chose up to today’s, but no saved view', () => {
  const old = { sortBy: 'position', sortDirection: 'asc', hiddenStatuses: [] }
  for (const key of ['project:1', 'view:2'])
    localStorage.setItem(nameOf(key), JSON.stringify({ state: old, version: 0 }))
  expect(stateOf('project:1')).toMatchObject({
    sortBy: 'updated_at',
    sortDirection: 'desc',
    hiddenStatuses: ['cancelled'],
  })
  expect(stateOf('view:2')).toMatchObject(old)
  stateOf('project:1').setSortBy('position')
  expect(JSON.parse(localStorage.getItem(nameOf('project:1'))!)).toMatchObject({
    state: { sortBy: 'position' },
    version: 1,
  })
})
