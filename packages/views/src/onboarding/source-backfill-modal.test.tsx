/*
 * Runs the survey dialog in a browser against a fake API and a minimal user store. One helper
 * mounts the modal next to a text field, and the number of finished issues given to it decides
 * whether the survey is due. The tests cover answering after a failed attempt, waiting while
 * somebody types, and closing without an answer. Local storage and the session prompt store
 * outlive a test, so both are cleared before each one.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { type AuthState, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { needsSourceBackfill, readSourceBackfillDismissCount } from '@quorvel/core/onboarding/source-backfill.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { User } from '@quorvel/core/types/user.ts'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { createStore } from 'zustand'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { useSessionPromptStore } from '../whats-new/session-prompts.ts'
import { SourceBackfillModal } from './source-backfill-modal.tsx'

/**
 * The questionnaire has a role but no source: the missing source makes the survey due, and the
 * role shows whether saving keeps earlier answers.
 */
const user: User = { id: 'me', email: 'mira@team.example', name: 'Mira', onboarding_questionnaire: { role: 'writer' } }
const dialog = page.getByRole('dialog')

/**
 * The store, workspace and API must be in place before rendering, because the modal reads them at
 * once. Entries in `server` are spread last and so replace the default `listIssues`. The count
 * travels in `total`, which is why the issue list can stay empty.
 */
async function work(doneCount: number, server: Record<string, unknown> = {}) {
  const session = createStore<Pick<AuthState, 'user' | 'setUser'>>()((set) => ({
    user,
    setUser: (next) => set({ user: next }),
  }))
  registerAuthStore(session as never)
  setCurrentWorkspace('home', 'home')
  useFakeApi({ listIssues: async () => ({ issues: [], total: doneCount }), ...server })
  return render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="home">
      <SourceBackfillModal />
      <input aria-label="Comment" />
    </WindowProviders>,
  )
}

beforeEach(() => {
  localStorage.clear()
  useSessionPromptStore.getState().reset()
})

it('asks once agents have finished three issues, and keeps the other answers', async () => {
  // The first call fails with status 503; later ones return the user with the patch merged in.
  const updateMe = vi
    .fn(async (patch: Partial<User>) => ({ ...user, ...patch }))
    .mockRejectedValueOnce(new ApiError('Not now', 503, ''))
  await work(3, { updateMe })
  await expect.element(dialog).toBeVisible()
  expect(useSessionPromptStore.getState()).toMatchObject({ surveyPending: true, prompted: true })
  await page.getByRole('radio', { name: 'Other', exact: true }).click()
  // Two spaces are no answer, so Enter must not send them. They stay in the field, and the saved
  // text further down therefore begins with them.
  await userEvent.keyboard('  {Enter}')
  expect(updateMe).not.toHaveBeenCalled()
  await userEvent.keyboard('A poster{Enter}')
  await vi.waitFor(() => expect(updateMe).toHaveBeenCalledOnce())
  // The answer is still there after a failure.
  await page.getByRole('button', { name: 'Send answer' }).click()
  await expect.element(dialog).not.toBeInTheDocument()
  expect(updateMe.mock.lastCall?.[0].onboarding_questionnaire).toMatchObject({
    role: 'writer',
    source: ['other'],
    source_other: '  A poster',
  })
  // Answering closes the dialog through `onComplete`, which doesn't count as a dismissal.
  expect(readSourceBackfillDismissCount('me')).toBe(0)
  expect(useSessionPromptStore.getState().surveyPending).toBe(false)
})

it('waits until somebody who is writing has left the text', async () => {
  // The count is held back until the field has the focus, so the dialog can't open before the
  // typing starts.
  const listed = Promise.withResolvers<unknown>()
  await work(3, { listIssues: () => listed.promise })
  const comment = page.getByRole('textbox', { name: 'Comment' })
  await comment.click()
  listed.resolve({ issues: [], total: 3 })
  const start = performance.now()
  let typed = ''
  // Longer than the survey's delay.
  while (performance.now() - start < 1500) {
    await userEvent.keyboard('a')
    typed += 'a'
  }
  // Each typed letter must have arrived in the field, which shows that nothing took the focus
  // meanwhile.
  await expect.element(comment).toHaveValue(typed)
  await expect.element(dialog).not.toBeInTheDocument()
  ;(comment.element() as HTMLElement).blur()
  // The modal keeps checking at intervals, so leaving the field is enough to make it appear.
  await expect.element(dialog).toBeVisible()
})

it('counts who closes it, and stays away then', async () => {
  const { unmount } = await work(3)
  await expect.element(dialog).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(dialog).not.toBeInTheDocument()
  expect(readSourceBackfillDismissCount('me')).toBe(1)
  // The survey remains due after one or two dismissals and stops at the third.
  expect([0, 1, 2, 3].map((count) => needsSourceBackfill(user, count))).toEqual([true, true, true, false])
  await unmount()
  // One dismissal still leaves the user eligible, so it is the total of 2, below the required 3,
  // that keeps the dialog away.
  await work(2)
  // The flag is also set while the count loads. Waiting for it to clear makes sure the decision
  // has been made before the dialog is looked for.
  await vi.waitFor(() => expect(useSessionPromptStore.getState().surveyPending).toBe(false))
  await expect.element(dialog).not.toBeInTheDocument()
})
