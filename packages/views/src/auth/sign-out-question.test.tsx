import { type AuthState, registerAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import '@quorvel/ui/styles.css'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { createStore } from 'zustand'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { useSignOut } from './sign-out-question.tsx'

function Leave() {
  const { signOut, question } = useSignOut()
  return (
    <>
      <button type="button" onClick={signOut}>
        Leave
      </button>
      {question}
    </>
  )
}

it('asks before signing out deletes recordings or unsent text of any workspace, and only then', async () => {
  const logout = vi.fn()
  registerAuthStore(createStore<Pick<AuthState, 'logout'>>()(() => ({ logout })) as never)
  const openWorkspace = async (slug: string) => {
    setCurrentWorkspace(slug, slug)
    await Promise.resolve()
  }
  await openWorkspace('acme')
  await render(
    <WindowProviders client={testCache()} navigation={stillNavigation()} slug="acme">
      <Leave />
    </WindowProviders>,
  )
  useIssueDraftStore.getState().setLastAssignee('member', 'me')
  await page.getByRole('button', { name: 'Leave' }).click()
  await vi.waitFor(() => expect(logout).toHaveBeenCalledOnce())

  useCommentDraftStore.getState().setDraft('new:1', 'Half a comment')
  await openWorkspace('other')
  await page.getByRole('button', { name: 'Leave' }).click()
  const question = page.getByRole('alertdialog')
  await expect.element(question).toHaveTextContent(/Drafts that were not sent and recordings/)
  await question.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(question).not.toBeInTheDocument()
  await openWorkspace('acme')
  expect(useCommentDraftStore.getState().getDraft('new:1')).toBe('Half a comment')
  expect(logout).toHaveBeenCalledOnce()

  await page.getByRole('button', { name: 'Leave' }).click()
  await question.getByRole('button', { name: 'Sign out' }).click()
  await vi.waitFor(() => expect(logout).toHaveBeenCalledTimes(2))
  expect(useCommentDraftStore.getState().getDraft('new:1')).toBeUndefined()

  let recordings = [{ id: 'dictation' }]
  const history = { list: async () => recordings, clear: async () => void (recordings = []) }
  const ignore = () => {}
  vi.stubGlobal('desktopAPI', { voice: { listModels: ignore, onModelsChanged: ignore, transcribe: ignore, history } })
  onTestFinished(() => void vi.unstubAllGlobals())
  await page.getByRole('button', { name: 'Leave' }).click()
  await question.getByRole('button', { name: 'Sign out' }).click()
  await vi.waitFor(() => expect(logout).toHaveBeenCalledTimes(3))
  expect(recordings).toEqual([])
})
