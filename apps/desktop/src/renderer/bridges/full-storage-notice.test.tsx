import { useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { resetAllRegisteredDrafts } from '@quorvel/core/drafts/draft-cleanup.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, onTestFinished } from 'vitest'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import '../app.css'
import { FullStorageNotice } from './full-storage-notice.ts'

it('warns while unsent text cannot be stored', async () => {
  setCurrentWorkspace('fen', 'w1')
  onTestFinished(() => localStorage.clear())
  await render(
    <I18nProvider locale="en" resources={await loadTexts('en')}>
      <FullStorageNotice />
      <Toaster />
    </I18nProvider>,
  )
  for (let size = 5_000_000; size > 0; size = Math.floor(size / 2))
    try {
      localStorage.setItem(`filler-${size}`, 'x'.repeat(size))
    } catch {
      // This piece is too big.
    }
  const { setDraft, clearDraft } = useCommentDraftStore.getState()
  setDraft('new:1', 'Tested, works.')
  const warning = page.getByText(/Could not keep your unsent text/)
  await expect.element(warning).toBeVisible()
  clearDraft('new:1')
  await expect.element(warning).not.toBeInTheDocument()
  setDraft('new:1', 'Works again.')
  await expect.element(warning).toBeVisible()
  resetAllRegisteredDrafts() // at a sign-out
  await expect.element(warning).not.toBeInTheDocument()
})
