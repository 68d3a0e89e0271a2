/*
 * Checks how the projects page's settings are synchronised, using a fake server whose first answer
 * is held back. It is one sequence: a change before loading, the load, a saved change, and then a
 * change from elsewhere that arrives by refetching. Each step relies on the state left by the one
 * before.
 */
import { expect, it } from 'vitest'
import { refresh } from '../cache/entries.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { issueViewPrefKeys } from '../issues/side-keys.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { useProjectViewStore } from './project-view-store.ts'
import { PROJECTS_PAGE_SCOPE, useProjectsPagePrefsSync } from './use-projects-page-prefs-sync.ts'

it('follows the saved view of the other devices, and saves nothing before it has seen it', async () => {
  setCurrentWorkspace('acme', 'ws')
  const loaded = Promise.withResolvers<void>()
  const server = { ...PROJECTS_PAGE_SCOPE, scope_id: null, updated_at: '', prefs: { layout: 'table' } }
  useFakeApi({
    // Answers with a copy, because the server object is changed later and the cached data must not
    // change with it.
    getIssueViewPreference: () => loaded.promise.then(() => ({ ...server })),
    putIssueViewPreference: (data: object) =>
      Promise.resolve({ ...Object.assign(server, data, { updated_at: '2026' }) }),
  })
  const cache = createTestCache()
  const save = await runHook(cache, () => useProjectsPagePrefsSync('ws'))
  const layout = () => useProjectViewStore.getState().layout

  useProjectViewStore.getState().setLayout('board')
  // Nothing is cached yet, so this call must not write.
  save.current()
  loaded.resolve()
  const key = issueViewPrefKeys.scope('ws', PROJECTS_PAGE_SCOPE)
  await expect.poll(() => cache.getQueryState(key)?.status).toBe('success')
  // The server has no saved settings, so the device keeps its own.
  expect([server.updated_at, layout()]).toEqual(['', 'board'])

  // The same call writes now, since the query has data.
  save.current()
  await expect.poll(() => server.prefs).toMatchObject({ layout: 'board' })
  // Waits for the write and its requests to end, so that none of them interferes with the change
  // made next.
  await expect.poll(() => cache.isMutating() + cache.isFetching()).toBe(0)
  server.prefs = { layout: 'table' }
  refresh(cache, key)
  await expect.poll(layout).toBe('table')
})
