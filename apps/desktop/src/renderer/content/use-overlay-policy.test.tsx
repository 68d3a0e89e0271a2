import { type AuthState, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { getCurrentSlug, setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { createTestCache, runHook } from '@quorvel/core/workspace/testing/hooks.tsx'
import { expect, it, onTestFinished } from 'vitest'
import { createStore } from 'zustand'
import { useOverlayPolicy } from './use-overlay-policy.ts'
import { useWindowOverlayStore } from './window-overlay-store.ts'

it('opens the first steps again, and keeps the workspace that they lead to', async () => {
  registerAuthStore(
    createStore<Pick<AuthState, 'user'>>()(() => ({ user: { id: 'ann', email: '', name: '' } })) as never,
  )
  useFakeApi({ listMyInvitations: async () => [] })
  setCurrentWorkspace('home', 'w1')
  onTestFinished(() => {
    setCurrentWorkspace(null, null)
    useWindowOverlayStore.getState().close()
  })
  await runHook(createTestCache(), () => useOverlayPolicy('ann', 1))
  await expect.poll(() => useWindowOverlayStore.getState().overlay).toEqual({ type: 'onboarding' })
  expect(getCurrentSlug()).toBe('home')
})
