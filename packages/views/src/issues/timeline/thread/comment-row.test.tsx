/*
 * Browser tests of a comment's buttons and menu, run through the whole timeline page with a served
 * list of comments. They use real pointer and keyboard input, because the row mounts most of its
 * controls only when it is touched, and the order of hover, press and render decides the result.
 */
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { middleOf, mouse } from '@quorvel/ui/drag/mouse.test-support.ts'
import '@quorvel/ui/styles.css'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { comment, serveTimeline, TimelinePage } from '../timeline.test-support.tsx'

const menuButton = () => page.getByRole('button', { name: 'More actions' })

it('shows its buttons to a pointer that rested there while the comments loaded', async () => {
  // Held open by the test, so that the pointer can be placed on the timeline before any comment
  // exists.
  const loading = Promise.withResolvers<TimelineEntry[]>()
  serveTimeline([], { listIssueTimeline: () => loading.promise })
  await render(<TimelinePage />)
  await page.elementLocator(document.querySelector('[data-timeline]')!).hover({ position: { x: 60, y: 30 } })
  loading.resolve([comment('a', { content: 'Old' })])
  await page.getByText('Old').hover()
  await expect.element(page.getByRole('button', { name: 'Add reaction' })).toBeVisible()
})

it('opens its menu by a press that comes before the hover has rendered, and gives the focus back', async () => {
  serveTimeline([comment('a')])
  // Parks the pointer in the bottom left corner before the page renders, so that the press below
  // is the row's first contact with it.
  await page.elementLocator(document.documentElement).hover({ position: { x: 5, y: innerHeight - 5 }, force: true })
  await render(<TimelinePage />)
  await expect.element(menuButton()).toBeInTheDocument()
  const place = middleOf(menuButton().element())
  await mouse.pressAtOnce(place)
  await mouse.release(place)
  await expect.element(page.getByRole('menuitem', { name: 'Edit' })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(menuButton()).toHaveFocus()
})

it('copies what it shows, also while somebody edits it', async () => {
  // Replaces the real clipboard write. The spy is put back when the test ends, also when it fails.
  const write = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue()
  onTestFinished(() => write.mockRestore())
  const choose = async (name: string) => {
    await menuButton().click()
    await page.getByRole('menuitem', { name }).click()
  }
  // Until something has been written, lastCall is undefined and the access throws, which makes
  // waitFor try again.
  const copied = () =>
    vi.waitFor(async () => (await write.mock.lastCall![0][0]!.getType('text/plain')).text(), { timeout: 5000 })
  // The processing instruction and the bold markers must not be copied: the source 'npm <?; x
  // ?>**ci**' becomes 'npm ci'.
  serveTimeline([comment('a', { content: 'npm <?; x ?>**ci**' })])
  await render(<TimelinePage />)
  await page.getByText('ci', { exact: true }).hover()
  await choose('Copy text')
  expect(await copied()).toBe('npm ci')
  // Forgets the first copy. Otherwise copied() could return 'npm ci' at once, before the second
  // write has happened.
  write.mockClear()
  await choose('Edit')
  await page.getByRole('textbox', { name: 'Write a comment' }).first().click()
  await userEvent.keyboard('{Control>}a{/Control}New')
  // Nothing has been saved at this point, so the expected 'New' has to come from the open editor
  // and not from the entry.
  await choose('Copy text')
  expect(await copied()).toBe('New')
})
