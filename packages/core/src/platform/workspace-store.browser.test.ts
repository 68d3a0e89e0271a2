/*
 * Checks what happens to values that are kept per workspace in `localStorage` when the current
 * workspace changes. Listeners and stores follow a switch only once the running code has yielded,
 * so `switchTo` waits one microtask, while tests of the gap itself call `setCurrentWorkspace`
 * directly. The current workspace is shared module state and is therefore reset before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { clearWorkspaceStorage, createWorkspaceAwareStorage, defaultStorage } from './storage.ts'
import {
  getCurrentWsId,
  registerForWorkspaceRehydration,
  setCurrentWorkspace,
  subscribeToCurrentSlug,
} from './workspace-identity.ts'
import { createWorkspaceStore } from './workspace-store.ts'

const switchTo = async (slug: string | null, id = slug) => {
  setCurrentWorkspace(slug, id)
  await Promise.resolve()
}

beforeEach(async () => {
  localStorage.clear()
  await switchTo(null)
})

it('tells of several switches in one task once, with the workspace that is current then', async () => {
  const [heard, reread] = [vi.fn<(slug: string | null) => void>(), vi.fn<() => void>()]
  const stop = subscribeToCurrentSlug(heard)
  registerForWorkspaceRehydration(reread)
  await switchTo('acme', '1')
  // Replaced by `acme` before a microtask can run, so neither `other` nor `third` is reported. The
  // five switches of this test lead to two calls of each listener.
  setCurrentWorkspace('other', '2')
  setCurrentWorkspace('third', '3')
  await switchTo('acme', '1')
  await switchTo('acme', '9')
  expect(getCurrentWsId()).toBe('9')
  expect(heard.mock.calls).toEqual([['acme'], ['acme']])
  expect(reread).toHaveBeenCalledTimes(2)
  stop()
})

it('keeps each value for the current workspace, and nothing without one', async () => {
  const storage = createWorkspaceAwareStorage(defaultStorage)
  // No workspace is current yet, so this write must leave no key behind.
  storage.setItem('quorvel_issue_draft', 'lost')
  await switchTo('acme')
  storage.setItem('quorvel_issue_draft', 'mine')
  expect(Object.entries(localStorage)).toEqual([['quorvel_issue_draft:acme', 'mine']])
  await switchTo('other')
  expect(storage.getItem('quorvel_issue_draft')).toBeNull()
  clearWorkspaceStorage(defaultStorage, 'acme')
  expect(localStorage).toHaveLength(0)
})

it('shows and stores nothing of one workspace in another', async () => {
  const store = createWorkspaceStore(() => ({ filters: ['initial'], search: '' }), {
    name: 'quorvel_test_view',
    partialize: ({ filters }) => ({ filters }),
  })
  const stored = (slug: string) => JSON.parse(localStorage.getItem(`quorvel_test_view:${slug}`) ?? '{}').state
  await switchTo('acme')
  store.setState({ filters: ['of acme'], search: 'word' })

  // Not awaited, so the next write falls between the switch and the store's reload. The state
  // still holds the filters of `acme`, which must not be saved under `other`.
  setCurrentWorkspace('other', 'other')
  store.setState({ search: 'written before the switch is through' })
  expect(stored('other')).toBeUndefined()
  await Promise.resolve()
  expect(store.getState()).toEqual({ filters: ['initial'], search: '' })

  // Cut-off JSON must count as nothing stored, not make the switch fail.
  localStorage.setItem('quorvel_test_view:broken', '{"state":')
  await switchTo('broken')
  expect(store.getState().filters).toEqual(['initial'])
  await switchTo('acme')
  expect(store.getState().filters).toEqual(['of acme'])
})
