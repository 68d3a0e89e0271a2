/*
 * Runs the pull request section in a real browser against stubbed server calls. A small harness
 * plays the sidebar: it owns the open and reveal states and wraps the section in a slot element,
 * whose child count tells whether the section rendered anything. The tests cover linking, a tab
 * hidden during a request, a server without automation, a failed list, and unlinking with and
 * without an undo.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { IssuePullRequestsResponseSchema } from '@quorvel/core/api/endpoints/source-control.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { Activity, useState } from 'react'
import { toast as toasts } from 'sonner'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { InWindow } from '../../../../actors/actors.test-support.tsx'
import { show } from '../../../pickers/pickers.test-support.tsx'
import { PullRequestsSection } from './pull-requests-section.tsx'

const automation = { state: 'waiting', pull_request_ids: ['p1'] }
/**
 * Builds a server answer and runs it through the real schema, so the tests get data in the shape
 * the app reads. The ids follow the numbers: 2 becomes p2. Leaving out the second argument gives
 * the waiting automation, while an explicit null stays null.
 */
const answer = (numbers: number[], auto_complete: unknown = automation) =>
  IssuePullRequestsResponseSchema.parse({
    pull_requests: numbers.map((number) => ({
      id: `p${number}`,
      number,
      title: `QRV-7: Change ${number}`,
      state: 'open',
      repo_owner: 'acme',
      repo_name: 'site',
    })),
    auto_complete,
  })

/**
 * The data attribute on the wrapper is the one that the folding animation searches for. Without
 * it, the section would come and go with no animation.
 */
function Harness() {
  const [open, setOpen] = useState(true)
  const [reveal, setReveal] = useState(false)
  return (
    <>
      <button type="button" onClick={() => setReveal(true)}>
        Begin
      </button>
      <div data-issue-sidebar-section="pull_requests" className="empty:hidden">
        <PullRequestsSection
          issueId="i"
          identifier="QRV-7"
          open={open}
          onOpenChange={setOpen}
          reveal={reveal}
          onRevealEnd={() => setReveal(false)}
        />
      </div>
      <Toaster />
    </>
  )
}

// Toasts live outside the React tree, so one left by an earlier test could match a later query.
beforeEach(() => void toasts.dismiss())

/**
 * A function, because each test renders its own slot.
 */
const slot = () => document.querySelector('[data-issue-sidebar-section]')
const begin = page.getByRole('button', { name: 'Begin' })
const address = page.getByRole('textbox', { name: 'Link pull request' })

it('links a pull request from an empty section, and folds away when the form closes empty', async () => {
  const linkIssuePullRequest = vi.fn(() => Promise.reject<unknown>(new ApiError('No', 404, 'Not Found')))
  await show(<Harness />, {
    server: { listIssuePullRequests: () => Promise.resolve(answer([])), linkIssuePullRequest },
  })
  await expect.poll(() => slot()?.childElementCount).toBe(0)

  await begin.click()
  await expect.element(address).toHaveFocus()
  // Closing the empty form ends the reveal. The count is polled because the section stays mounted
  // until its folding animation has finished.
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => slot()?.childElementCount).toBe(0)

  await begin.click()
  // The first Enter comes after two spaces only and must send nothing. The second one sends the
  // URL without the spaces around it.
  await userEvent.keyboard('  {Enter} https://code.example/pull/1 {Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('No pull request found at this address.')
  // Two spaces before the first Enter and one after it make three in front, and one follows the
  // URL. The failed attempt has kept them all.
  await expect.element(address).toHaveValue('   https://code.example/pull/1 ')

  linkIssuePullRequest.mockResolvedValue(answer([1]))
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('link', { name: /^Change 1/ })).toBeVisible()
  await expect.element(address).not.toBeInTheDocument()
  // Two calls with the same trimmed URL: the rejected one and the retry. The blank Enter added
  // none.
  expect(linkIssuePullRequest.mock.calls).toEqual(
    Array.from({ length: 2 }, () => ['i', { url: 'https://code.example/pull/1' }]),
  )
  // For a single pull request, its own row tells what the merge will do.
  await expect.element(page.getByText('Moves to')).toHaveTextContent('Moves to Done when merged')
})

it('has closed the form when its tab was left while the address was sent', async () => {
  // Resolved by hand, so that the answer can arrive while the tab is hidden.
  const link = Promise.withResolvers<unknown>()
  const linkIssuePullRequest = vi.fn(() => link.promise)
  const tab = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Harness />
    </Activity>
  )
  const { client, rerender } = await show(tab('visible'), {
    server: { listIssuePullRequests: () => Promise.resolve(answer([])), linkIssuePullRequest },
  })
  // Passes the same client again, so only the mode of the Activity changes between renders.
  const switchTo = (mode: 'visible' | 'hidden') => rerender(<InWindow client={client}>{tab(mode)}</InWindow>)
  await begin.click()
  await userEvent.keyboard('https://code.example/pull/1{Enter}')
  await vi.waitFor(() => expect(linkIssuePullRequest).toHaveBeenCalled())
  await switchTo('hidden')
  link.resolve(answer([1]))
  // Reads the text of the document, which includes hidden elements. A visibility check could not
  // pass at this point.
  await expect.poll(() => document.body.textContent).toContain('Change 1')
  await switchTo('visible')
  await expect.element(page.getByRole('link', { name: /^Change 1/ })).toBeVisible()
  await expect.element(address).not.toBeInTheDocument()
})

it('offers nothing where the server has no merge automation', async () => {
  // The list is empty and the automation is null, so the click on Begin sets reveal but the
  // section ignores it.
  await show(<Harness />, { server: { listIssuePullRequests: () => Promise.resolve(answer([], null)) } })
  await begin.click()
  expect(slot()?.childElementCount).toBe(0)
})

it('keeps a failed list in sight until a retry succeeds', async () => {
  const listIssuePullRequests = vi.fn(() => Promise.reject<unknown>(new ApiError('Down', 500, 'Down')))
  await show(<Harness />, { server: { listIssuePullRequests } })
  const retry = page.getByRole('button', { name: 'Could not load. Try again' })
  await expect.element(retry).toBeVisible()
  // If the section unmounted during retries, its list would start over on each mount and the calls
  // would pile up.
  await expect.poll(() => listIssuePullRequests.mock.calls.length).toBeLessThan(4)
  listIssuePullRequests.mockResolvedValue(answer([1]))
  await retry.click()
  await expect.element(page.getByRole('link', { name: /^Change 1/ })).toBeVisible()
})

/**
 * The argument is the automation state in the answer to an unlink. The list request goes on
 * answering with four, so the drop to three rows comes from the unlink answer.
 */
const serveFour = (after: string) => {
  const server = {
    listIssuePullRequests: () => Promise.resolve(answer([1, 2, 3, 4])),
    unlinkIssuePullRequest: () => Promise.resolve(answer([1, 3, 4], { ...automation, state: after })),
    linkIssuePullRequest: vi.fn(() => Promise.resolve(answer([1, 2, 3, 4]))),
  }
  return server
}
const rows = () => page.getByRole('link').elements().length
const unlinkSecond = async () => {
  await page.getByRole('button', { name: 'More actions for #2' }).click()
  await page.getByRole('menuitem', { name: 'Unlink from issue' }).click()
}

it('unlinks a pull request, and links it again', async () => {
  const server = serveFour('waiting')
  await show(<Harness />, { server })
  await expect.poll(rows).toBe(3)
  // The list first shows three of the four rows. It is expanded here so that a later count of
  // three means a removed row, not a folded one.
  await page.getByRole('button', { name: 'Show 1 more' }).click()
  await expect.poll(rows).toBe(4)
  await unlinkSecond()
  await expect.element(page.getByText('#2 unlinked', { exact: true })).toBeVisible()
  await expect.poll(rows).toBe(3)
  await page.getByRole('button', { name: 'Undo' }).click()
  await expect.poll(rows).toBe(4)
  // Undo links by the id of the pull request, whereas the form links by URL.
  expect(server.linkIssuePullRequest).toHaveBeenCalledWith('i', { pull_request_id: 'p2' })
})

it('offers no way back when unlinking has moved the issue', async () => {
  await show(<Harness />, { server: serveFour('at_target') })
  await unlinkSecond()
  await expect.element(page.getByText('#2 unlinked, issue moved to Done')).toBeVisible()
  // Checked once the toast is visible, so the button is not merely late.
  await expect.element(page.getByRole('button', { name: 'Undo' })).not.toBeInTheDocument()
})
