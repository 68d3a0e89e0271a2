/*
 * Runs the projects page store through its actions, workspace switches, stored data and the
 * conversion of saved settings. The store is shared by the tests and follows the current
 * workspace, so each test starts by entering acme anew with empty storage.
 */
import { beforeEach, expect, it } from 'vitest'
import { omit } from '../lib/omit.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { migrateProjectViewState, useProjectViewStore, type ProjectView } from './project-view-store.ts'
import { projectsPagePrefsFromDoc, projectsPagePrefsOf } from './use-projects-page-prefs-sync.ts'

/**
 * Yields one microtask turn after the switch, so that callbacks already queued run before the
 * store is read.
 */
const switchTo = async (slug: string | null) => {
  setCurrentWorkspace(slug, slug)
  await Promise.resolve()
}
const view = () => useProjectViewStore.getState()

beforeEach(async () => {
  // The workspace is left before the storage is cleared and entered again afterwards, so the store
  // starts from empty storage and not from what the previous test left in memory.
  await switchTo(null)
  localStorage.clear()
  await switchTo('acme')
})

// Each case starts from the defaults, sorted by last_activity, descending. toggleSort reverses the
// field in use and gives another field its default direction, while setSortField doesn't reverse.
it.each<[string, (view: ProjectView) => void, Partial<ProjectView>]>([
  ['the same field turns round', (held) => held.toggleSort('last_activity'), { sortDirection: 'asc' }],
  ['another field begins its own way', (held) => held.toggleSort('name'), { sortField: 'name', sortDirection: 'asc' }],
  ['a chosen field keeps its direction', (held) => held.setSortField('last_activity'), { sortDirection: 'desc' }],
  [
    'a shown column hides',
    (held) => held.toggleColumn('lead'),
    { hiddenColumns: ['start_date', 'last_activity', 'created', 'lead'] },
  ],
  ['a hidden column shows', (held) => held.toggleColumn('start_date'), { hiddenColumns: ['last_activity', 'created'] }],
  ['the board comes', (held) => held.setLayout('board'), { layout: 'board' }],
])('%s', (_what, act, expected) => {
  act(view())
  expect(view()).toMatchObject(expected)
})

it('keeps the view of each workspace, and no search', async () => {
  // Planned is switched on and off again around paused, so only paused is left to be kept for
  // acme.
  view().toggleFilter('statuses', 'planned')
  view().toggleFilter('statuses', 'paused')
  view().toggleFilter('statuses', 'planned')
  view().toggleSort('name')
  view().setSearch('wings')
  await switchTo('other')
  expect(view()).toMatchObject({ sortField: 'last_activity', search: '', filters: { statuses: [] } })
  await switchTo('acme')
  expect(view()).toMatchObject({ sortField: 'name', search: '', filters: { statuses: ['paused'], leads: [] } })
  view().clearFilters()
  expect(view()).toMatchObject({ sortField: 'name', filters: { statuses: [] } })
})

// The third case already has version 1, so even its viewMode is left alone.
it.each([
  [{ viewMode: 'comfortable', hiddenColumns: ['lead'] }, 0, { layout: 'board', hiddenColumns: ['lead', 'start_date'] }],
  [{ viewMode: 'compact' }, 0, { layout: 'table' }],
  [{ viewMode: 'comfortable' }, 1, { viewMode: 'comfortable' }],
  [null, 0, null],
])('an older view %j of version %i becomes %j', (kept, version, migrated) =>
  expect(migrateProjectViewState(kept, version)).toEqual(migrated),
)

it('reads an older view back from the storage', async () => {
  await switchTo(null)
  const kept = { state: { viewMode: 'comfortable', filters: { statuses: ['paused'] } }, version: 0 }
  // Written while no workspace is current, so the next switch has to read it.
  localStorage.setItem('quorvel_projects_view:acme', JSON.stringify(kept))
  await switchTo('acme')
  // The stored filters have no priorities, so loading has to fill in the empty list.
  expect(view()).toMatchObject({ layout: 'board', filters: { statuses: ['paused'], priorities: [] } })
})

it('takes from the saved copy what it understands', () => {
  // The schema has no search or hidden, so both are stripped, and galaxy is no known layout, so
  // that field is dropped. One bad value must not cost the other settings.
  const saved = { ...projectsPagePrefsOf(view()), search: 'x', layout: 'galaxy', sortField: 'name', hidden: [] }
  const understood = omit(projectsPagePrefsOf({ ...view(), sortField: 'name' }), ['layout'])
  expect(projectsPagePrefsFromDoc(saved)).toEqual(understood)
  expect(projectsPagePrefsFromDoc(null)).toEqual({})
})
