import { registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { removeSessionToken, storeSessionToken } from '@quorvel/core/platform/session-token.ts'
import { getCurrentSlug, setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { createTestCache, runHook } from '@quorvel/core/workspace/testing/hooks.tsx'
import { beforeEach, expect, it, vi } from 'vitest'
import { createStore } from 'zustand'
import { useTabStore } from '../tabs/store/tab-store.ts'
import { useFirstPageData, WorkspaceIdMemory } from './first-page-data.ts'

let role: string
const listSkills = vi.fn(async () => [])

beforeEach(() => {
  listSkills.mockClear()
  role = 'member'
  registerAuthStore(createStore(() => ({ user: { id: 'ann' } })) as unknown as Parameters<typeof registerAuthStore>[0])
  useFakeApi({ listMembers: async () => [{ user_id: 'ann', role }], listSkills })
  useTabStore.getState().reset()
  useTabStore.getState().switchWorkspace('acme', '/acme/skills')
  storeSessionToken(localStorage, 'token')
})

/** Shows the workspace until its id is stored, or deleted for a guest. */
async function showWorkspace() {
  setCurrentWorkspace('acme', 'w1')
  await runHook(createTestCache(), WorkspaceIdMemory)
  const stored = () => localStorage.getItem('quorvel_workspace_id:acme')
  await expect.poll(stored).toBe(role === 'guest' ? null : 'w1')
  setCurrentWorkspace(null, null)
}
const startAgain = () => runHook(createTestCache(), useFirstPageData)

it('asks for the data of the first page before anybody is signed in', async () => {
  await startAgain()
  expect(getCurrentSlug()).toBeNull()

  await showWorkspace()
  await startAgain()
  expect(getCurrentSlug()).toBe('acme')
  await vi.waitFor(() => expect(listSkills).toHaveBeenCalledOnce())
})

it('lets the frame wait for the data, but not for a slow server', async () => {
  await showWorkspace()
  listSkills.mockReturnValueOnce(new Promise(() => {}))
  const start = performance.now()
  const isAwaited = await startAgain()
  await expect.poll(() => isAwaited.current).toBe(false)
  expect(performance.now() - start).toBeGreaterThan(200)
})

it('asks for nothing without a session, or for a guest', async () => {
  await showWorkspace()
  removeSessionToken()
  await startAgain()
  expect(getCurrentSlug()).toBeNull()

  storeSessionToken(localStorage, 'token')
  role = 'guest'
  await showWorkspace()
  await startAgain()
  expect(getCurrentSlug()).toBeNull()
  expect(listSkills).not.toHaveBeenCalled()
})
