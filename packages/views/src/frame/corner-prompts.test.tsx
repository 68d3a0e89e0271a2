/*
 * Tests when the corner of the page may show a prompt, and how the prompt for a star behaves
 * there. The first group renders different page contents and asks isQuietMoment directly. The
 * others go through finishIssue, which prepares a fake server and user, mounts the prompt and
 * reports a finished issue.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { reportAgentIssueDone } from '@quorvel/core/issues/star-prompt.ts'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Popover, PopoverContent } from '@quorvel/ui/components/popover.tsx'
import { Sheet, SheetContent, SheetTitle } from '@quorvel/ui/components/sheet.tsx'
import '@quorvel/ui/styles.css'
import type { ReactElement } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { isQuietMoment } from '../whats-new/quiet-moment.ts'
import { useSessionPromptStore } from '../whats-new/session-prompts.ts'
import { StarPrompt } from '../whats-new/star-prompt.tsx'
import { FrameHarness, serveFrame } from './frame.test-support.tsx'

// The tests share this store, so the corner and prompted values left by one test would otherwise
// reach the next.
beforeEach(() => useSessionPromptStore.getState().reset())

/**
 * Each case contains the word Page, which the test waits for. The popover is told not to take the
 * focus, so its case covers an open popover alone.
 */
const cases: { with: string; shown: ReactElement; quiet: boolean }[] = [
  { with: 'nothing', shown: <p>Page</p>, quiet: true },
  {
    with: 'a dialog',
    shown: (
      <Dialog open>
        <DialogContent>
          <DialogTitle>Page</DialogTitle>
        </DialogContent>
      </Dialog>
    ),
    quiet: false,
  },
  {
    with: 'a sheet',
    shown: (
      <Sheet open>
        <SheetContent data-slot="navigation">
          <SheetTitle>Page</SheetTitle>
        </SheetContent>
      </Sheet>
    ),
    quiet: false,
  },
  {
    with: 'a popover',
    shown: (
      <Popover open>
        <PopoverContent initialFocus={false}>Page</PopoverContent>
      </Popover>
    ),
    quiet: true,
  },
  // oxlint-disable-next-line jsx-a11y/no-autofocus -- somebody types in it
  { with: 'a focused field', shown: <input aria-label="Page" autoFocus />, quiet: false },
]
it.each(cases)('is a quiet moment with $with: $quiet', async ({ shown, quiet }) => {
  await render(<FrameHarness>{shown}</FrameHarness>)
  // Popups may appear only after the first render. The markup is searched too, because the input
  // has the word only in its aria-label, which textContent leaves out.
  await vi.waitFor(() => expect(document.body.textContent + document.body.innerHTML).toContain('Page'))
  expect(isQuietMoment()).toBe(quiet)
})

/**
 * Simulates that the user sets an agent's issue to done. `done` is the number of issues that this agent has finished.
 */
async function finishIssue({ done, granted }: { done: number; granted: boolean }) {
  // The overrides are in place before anything is rendered. The number of finished issues travels
  // only in total; the list itself stays empty.
  const server = Object.assign(serveFrame(), {
    listAgents: async () => [{ id: 'a', name: 'Fern' }],
    listIssues: vi.fn(async () => ({ issues: [], total: done })),
    claimStarPromptShowing: vi.fn(async () => ({ granted, user: useAuthStore.getState().user })),
    markStarPromptStarred: vi.fn(async () => useAuthStore.getState().user),
  })
  const session = useAuthStore.getState()
  // An old account with an answered questionnaire and no showing so far, so that done and granted
  // decide the outcome.
  session.setUser({
    ...session.user!,
    created_at: '2020-01-01T00:00:00Z',
    onboarding_questionnaire: { source: ['search'] },
    star_prompt_shown_count: 0,
  })
  await render(
    <FrameHarness>
      <div data-slot="main-canvas">
        <StarPrompt />
      </div>
    </FrameHarness>,
  )
  reportAgentIssueDone('home', { agentId: 'a', issueId: 'i' })
  await vi.waitFor(() => expect(server.listIssues).toHaveBeenCalled())
  return server
}
const card = () => page.getByRole('region', { name: /^Fern has finished/ })

// With two issues the prompt gives up before it asks the server, hence no claim. With three it
// claims a showing once, and the refusal keeps the card away.
it.each([
  { when: 'the agent has finished two issues', done: 2, granted: true, claims: 0 },
  { when: 'the server has shown it often enough', done: 3, granted: false, claims: 1 },
])('asks for no star when $when', async ({ done, granted, claims }) => {
  const server = await finishIssue({ done, granted })
  await vi.waitFor(() => expect(server.claimStarPromptShowing).toHaveBeenCalledTimes(claims))
  await expect.element(card()).not.toBeInTheDocument()
})

it('asks for a star once, and leaves the corner when it is given', async () => {
  const server = await finishIssue({ done: 3, granted: true })
  await expect.element(card()).toBeVisible()

  // An open notification shows its buttons in the same corner.
  const bar = document.createElement('div')
  bar.dataset['inboxBar'] = 'open'
  document.querySelector('[data-slot=main-canvas]')!.append(bar)
  // Found by its text, because a lookup by role skips elements that are hidden.
  await expect.element(page.getByText(/^Fern has finished/)).not.toBeVisible()
  bar.remove()

  await page.getByRole('button', { name: 'Star the public repository' }).click()
  await expect.element(card()).not.toBeInTheDocument()
  expect(server.markStarPromptStarred).toHaveBeenCalledTimes(1)
  expect(useSessionPromptStore.getState()).toMatchObject({ corner: null, prompted: true })
})
