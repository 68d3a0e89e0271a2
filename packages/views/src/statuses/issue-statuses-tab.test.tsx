/*
 * Tests the tab for issue statuses in a browser, with mocked server functions. Each test renders
 * the tab with the built-in statuses and one custom status, operates it through roles and labels,
 * and checks what is sent to the server or shown to the user. Some mocks are settled by hand, so
 * that a test can look at the state before the response or change it meanwhile.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { Activity } from 'react'
import { toast as toasts } from 'sonner'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { InWindow } from '../actors/actors.test-support.tsx'
import { builtInStatuses, show } from '../issues/pickers/pickers.test-support.tsx'
import { IssueStatusesTab } from './issue-statuses-tab.tsx'

/**
 * A custom status that comes last in its category because of its position. It has no colour, and
 * its icon is one that the editor doesn't know, which the renaming test depends on.
 */
const waiting = {
  id: 'waiting',
  key: 'waiting',
  name: 'Waiting',
  category: 'started' as const,
  is_system: false,
  position: 99,
  icon: 'hexagon',
}

/**
 * The toaster is outside Activity, so messages stay visible while the tab is hidden. A hidden
 * Activity keeps the state of its children but cleans up their effects.
 */
const tab = (mode: 'visible' | 'hidden') => (
  <>
    <Activity mode={mode}>
      <IssueStatusesTab />
    </Activity>
    <Toaster />
  </>
)
/**
 * The default user must be allowed to manage statuses, since the tests use the handles, menus and
 * add button.
 */
const showTab = (server: Record<string, unknown>, userId = 'mira') =>
  show(tab('visible'), { userId, statuses: [...builtInStatuses, waiting], server })

/**
 * Reads the shown order from the labels of the drag handles: Move Waiting gives Waiting. Rows
 * without a handle are left out. It reads the page once and doesn't wait for a change.
 */
const started = () =>
  [...document.querySelectorAll('section[aria-label="Started"] [aria-label^="Move "]')].map((handle) =>
    handle.getAttribute('aria-label')?.replace('Move ', ''),
  )

// Sonner keeps its toasts outside the rendered tree, so a message of one test could otherwise
// appear in the next.
beforeEach(() => void toasts.dismiss())

it('moves a status by its handle and the arrow keys, and puts it back when the server refuses', async () => {
  // Receives the reject function once the request is made, so that the test decides when the
  // server answers.
  let refuse = (_error: Error) => {}
  const reorderIssueStatuses = vi.fn(() => new Promise((_resolve, reject) => (refuse = reject)))
  await showTab({ reorderIssueStatuses })
  expect(started()).toEqual(['In progress', 'In review', 'Blocked', 'Waiting'])
  const handle = page.getByRole('button', { name: 'Move Waiting' })
  handle.element().focus()
  await userEvent.keyboard('{ArrowUp}')
  // The request is still pending here, so this shows that the list doesn't wait for the server.
  expect(started()).toEqual(['In progress', 'In review', 'Waiting', 'Blocked'])
  await expect.element(handle).toHaveFocus()
  // The request has the keys of the whole category in their new order, not just the moved one.
  expect(reorderIssueStatuses).toHaveBeenCalledWith('started', ['in_progress', 'in_review', 'waiting', 'blocked'], true)
  refuse(new ApiError('Not now', 409, 'Conflict'))
  await expect.element(page.getByText('Not now')).toBeVisible()
  expect(started()).toEqual(['In progress', 'In review', 'Blocked', 'Waiting'])
})

it('says which issues keep a status from being archived, and archives it at the second try', async () => {
  // The first call fails with the number of issues that still have the status. Later calls
  // succeed.
  const archiveIssueStatus = vi
    .fn()
    .mockRejectedValueOnce(new ApiError('In use', 409, '', { code: 'issue_status_in_use', issue_count: 3 }))
    .mockResolvedValue({ ...waiting, archived_at: '2026-01-01T00:00:00Z' })
  await showTab({ archiveIssueStatus })
  await page.getByRole('button', { name: 'More actions for Waiting' }).click()
  await page.getByRole('menuitem', { name: 'Archive…' }).click()
  await page.getByRole('button', { name: 'Archive status' }).click()
  await expect.element(page.getByText(/3 issues still have it/)).toBeVisible()
  await page.getByRole('button', { name: 'Show issues' }).click()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'More actions for Waiting' }).click()
  await page.getByRole('menuitem', { name: 'Archive…' }).click()
  await page.getByRole('button', { name: 'Archive status' }).click()
  // The switch appears only if a custom status is archived, so it shows that the list has taken
  // over the result.
  await expect.element(page.getByRole('switch', { name: 'Show 1 archived' })).toBeVisible()
})

it('says why a status was not archived, although its tab was hidden when the response arrived', async () => {
  // Is rejected by hand after the tab was hidden, which fixes the order of the two events.
  const answer = Promise.withResolvers<never>()
  const archiveIssueStatus = vi.fn(() => answer.promise)
  const { client, rerender } = await showTab({ archiveIssueStatus })
  // Passes the same query client again, so that the running mutation stays known to the tab.
  const switchTo = (mode: 'visible' | 'hidden') => rerender(<InWindow client={client}>{tab(mode)}</InWindow>)
  await page.getByRole('button', { name: 'More actions for Waiting' }).click()
  await page.getByRole('menuitem', { name: 'Archive…' }).click()
  await page.getByRole('button', { name: 'Archive status' }).click()
  await vi.waitFor(() => expect(archiveIssueStatus).toHaveBeenCalled())
  await switchTo('hidden')
  answer.reject(new ApiError('In use', 409, '', { code: 'issue_status_in_use', issue_count: 3 }))
  // The failure must be processed while the tab is still hidden. Showing the tab earlier would
  // test a different case.
  await vi.waitFor(() => expect(client.isMutating()).toBe(0))
  await switchTo('visible')
  await expect.element(page.getByText(/3 issues still have it/)).toBeVisible()
})

it('renames a status without changing its unknown icon or giving it a colour', async () => {
  const updateIssueStatus = vi.fn(async () => waiting)
  await showTab({ updateIssueStatus })
  await page.getByRole('button', { name: 'More actions for Waiting' }).click()
  await page.getByRole('menuitem', { name: 'Edit…' }).click()
  await page.getByRole('textbox', { name: 'Name' }).fill('On hold')
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(updateIssueStatus).toHaveBeenCalled())
  // Only the name may be sent. The missing colour is an empty string in both the saved and the
  // current values, so it doesn't count as a change.
  expect(updateIssueStatus).toHaveBeenCalledWith('waiting', { name: 'On hold' })
})

it('gives the focus to the name of a new status, and back to its button when the dialog closes', async () => {
  await showTab({})
  const add = page.getByRole('button', { name: 'Add status: Started' })
  await expect.element(add).toBeVisible()
  // The button has the focus before the dialog opens, so it is the element to which the focus must
  // return.
  add.element().focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(add).toHaveFocus()
})

it('shows members the list without any control', async () => {
  await showTab({}, 'priya')
  // Waits for the note first, because it needs a known role. Without this wait, the next check
  // could pass merely because nothing has loaded yet.
  await expect.element(page.getByRole('note')).toBeVisible()
  await expect.element(page.getByRole('button', { name: /Move|More actions|Add status/ })).not.toBeInTheDocument()
})
