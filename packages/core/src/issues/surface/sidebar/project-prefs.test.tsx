/*
 * Covers the settings of the sidebar's project tree from three sides: parsing the stored document,
 * reading and saving it through the hooks, and the device's own store, which keeps a state for
 * each workspace in localStorage. The tests share that store and the current workspace, so each
 * one starts from cleared storage in "acme". State for a workspace must be written before
 * switching to it, because the switch is what makes the store read it.
 */
import { beforeEach, expect, it } from 'vitest'
import { setCurrentWorkspace } from '../../../platform/workspace-identity.ts'
import { createTestCache, runHook } from '../../../workspace/testing/hooks.tsx'
import { issueViewPrefKeys } from '../../side-keys.ts'
import { useSidebarTreeStore } from '../../stores/sidebar-tree-store.ts'
import { useFakeApi } from '../../testing/fake-api.ts'
import {
  SIDEBAR_PROJECTS_SCOPE,
  sidebarProjectPrefsFromDoc,
  useSidebarProjectPrefs,
  useUpdateSidebarProjectPrefs,
} from './project-prefs.ts'
import { DEFAULT_SIDEBAR_ISSUE_SETTINGS, DEFAULT_SIDEBAR_PROJECT_SETTINGS } from './settings.ts'

/**
 * Waits for a microtask after the switch, so that the store has taken over the new workspace's
 * state before a test reads it.
 */
const switchTo = async (slug: string | null) => {
  setCurrentWorkspace(slug, slug)
  await Promise.resolve()
}
const tree = () => useSidebarTreeStore.getState()
const keep = (slug: string, state: object, version = 3) =>
  localStorage.setItem(`quorvel_sidebar_tree:${slug}`, JSON.stringify({ state, version }))

// Leaves the workspace before clearing the storage, so that entering "acme" again reads empty
// storage.
beforeEach(async () => {
  await switchTo(null)
  localStorage.clear()
  await switchTo('acme')
})

const [projects, issues] = [DEFAULT_SIDEBAR_PROJECT_SETTINGS, DEFAULT_SIDEBAR_ISSUE_SETTINGS]
// Damage stays local. The unknown status "dreamt" is dropped from its list while its neighbours
// stay, but an order with a number in it is discarded as a whole. Empty lists are kept and not
// replaced by the defaults.
it.each([
  [{}, {}, {}, []],
  ['no document', {}, {}, []],
  [{ projects: 7, issues: null, order: ['a', 1] }, {}, {}, []],
  [
    { projects: { ordering: 'random', showCount: 'yes', onlyMine: true, statuses: ['paused', 'dreamt', 'planned'] } },
    { onlyMine: true, statuses: ['paused', 'planned'] },
    {},
    [],
  ],
  [
    { projects: { statuses: [] }, issues: { sortBy: 'property:size', hiddenStatuses: [], assignee: 7 }, order: ['b'] },
    { statuses: [] },
    { sortBy: 'property:size', hiddenStatuses: [] },
    ['b'],
  ],
])('reads the document %j', (doc, projectSettings, issueSettings, projectOrder) =>
  expect(sidebarProjectPrefsFromDoc(doc)).toEqual({
    projectSettings: { ...projects, ...projectSettings },
    issueSettings: { ...issues, ...issueSettings },
    projectOrder,
  }),
)

it('shows this device’s settings until some are saved, and saves nothing before it has read', async () => {
  await switchTo(null)
  keep('acme', { projectSettings: { onlyMine: true }, projectOrder: ['a'] })
  await switchTo('acme')
  // Holds the response back until the test resolves it, so that the state before loading can be
  // observed.
  const read = Promise.withResolvers<void>()
  const server = { ...SIDEBAR_PROJECTS_SCOPE, scope_id: null, updated_at: '', prefs: {} as Record<string, unknown> }
  useFakeApi({
    getIssueViewPreference: () => read.promise.then(() => ({ ...server })),
    putIssueViewPreference: (data: object) =>
      Promise.resolve({ ...Object.assign(server, data, { updated_at: '2026' }) }),
  })
  const cache = createTestCache()
  const section = await runHook(cache, () => ({
    prefs: useSidebarProjectPrefs('acme'),
    update: useUpdateSidebarProjectPrefs('acme'),
  }))
  const own = { projectSettings: { ...projects, onlyMine: true }, issueSettings: issues, projectOrder: ['a'] }
  expect(section.current.prefs).toEqual({ ...own, loaded: false, isLoading: true })
  // This change comes before the document has loaded and must be dropped. The unchanged
  // `updated_at` below shows that nothing was sent.
  section.current.update({ projectSettings: { showCount: true } })
  read.resolve()
  await expect.poll(() => section.current.prefs).toEqual({ ...own, loaded: true, isLoading: false })
  expect(server.updated_at).toBe('')

  section.current.update({ projectSettings: { showCount: true } })
  await expect.poll(() => section.current.prefs.projectSettings.showCount).toBe(true)
  // The saved document must still contain `showCount` from the previous change and `onlyMine` from
  // this device, although this patch has only an order.
  section.current.update({ projectOrder: ['b', 'a'] })
  await expect
    .poll(() => server.prefs)
    .toMatchObject({ projects: { onlyMine: true, showCount: true }, issues, order: ['b', 'a'] })
  expect(cache.getQueryState(issueViewPrefKeys.scope('acme', SIDEBAR_PROJECTS_SCOPE))?.status).toBe('success')
})

it('keeps open rows and settings for each workspace', async () => {
  tree().setExpanded('folder:web', true)
  // Opening a row twice must not list it twice, or closing it once would leave it open.
  tree().setExpanded('folder:web', true)
  tree().setExpanded('project:shop', true)
  tree().setExpanded('folder:web', false)
  tree().setInboxSettings({ limit: 10 })
  tree().setPinnedCollapsed(true)
  setCurrentWorkspace('other', 'other')
  // Runs before the microtask in which the store changes over, so the request to locate an issue
  // must survive that change.
  tree().requestLocate({ issueId: 'i', source: 'project:shop' })
  await Promise.resolve()
  expect(tree()).toMatchObject({ expanded: [], pinnedCollapsed: false, inboxSettings: { limit: 5, compact: true } })
  expect(tree().locate).toEqual({ issueId: 'i', source: 'project:shop' })
  await switchTo('acme')
  expect(tree()).toMatchObject({ expanded: ['project:shop'], pinnedCollapsed: true, inboxSettings: { limit: 10 } })
})

// Version 1 loses its `compact` value and gets a rail badge. Version 2 keeps `compact`, and a
// missing limit becomes 5. Without any inbox settings, version 2 reads as not compact, but version
// 3 as compact.
it.each([
  [1, { limit: 3, compact: true }, { limit: 3, compact: false, railBadge: true }],
  [2, { compact: true }, { limit: 5, compact: true }],
  [2, undefined, { limit: 5, compact: false }],
  [3, undefined, { compact: true }],
])('reads what version %i kept of the inbox: %j', async (version, inboxSettings, expected) => {
  keep('older', { inboxSettings, expanded: ['a'] }, version)
  await switchTo('older')
  expect(tree()).toMatchObject({ expanded: ['a'], inboxSettings: expected })
})
