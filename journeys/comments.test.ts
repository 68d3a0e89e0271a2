/*
 * Drives two windows of one running application, both open on the same issue, and checks that what
 * is typed or sent in one turns up in the other. openTwice gives a test its own server and the two
 * pages, main window first, and write then types into the composer of one of them. The locator
 * helpers take the page as an argument, so the same check can be made on either side.
 */
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { cardOf } from './support/issue-cards.ts'
import { openIssueWindow } from './support/navigation.ts'
import { startServer } from './support/server.ts'

const TITLE = 'Offline edits are lost when two tabs sync at once'
const composer = (page: Page) => page.locator('[data-qv=comment-composer]')
const textOf = (page: Page) => composer(page).getByRole('textbox')
const comment = (page: Page, text: string) => page.locator('[data-comment-content]').filter({ hasText: text })

/** Opens an issue in a tab of the main window and in a separate window. */
async function openTwice() {
  const application = await startApplication({ server: await startServer() })
  const first = await application.window()
  await cardOf(first, TITLE).click()
  const second = await openIssueWindow(application, first, 'LRK-482')
  for (const page of [first, second]) await composer(page).waitFor()
  return [first, second] as const
}

async function write(page: Page, text: string): Promise<void> {
  // Keyboard input goes to whatever has the focus, so the click has to come first.
  await textOf(page).click()
  await page.keyboard.type(text)
}

it('shows a comment in another window; the agent that it mentions begins, and answers below it', async () => {
  const [mine, other] = await openTwice()
  await write(mine, 'Which tests cover the queue? @Atl')
  await mine.getByRole('option', { name: /Atlas/ }).waitFor()
  await mine.keyboard.press('Enter')
  await composer(mine).getByRole('button', { name: 'Atlas: Will read this' }).waitFor()
  await mine.keyboard.press('Control+Enter')
  await comment(other, 'Which tests cover the queue?').waitFor()
  await comment(other, 'Which tests cover the queue?').getByText('@Atlas').waitFor()

  const thread = other.locator('article').filter({ has: comment(other, 'Which tests cover the queue?') })
  // The running state must be seen first. A count of 0 is also true before the agent has begun, so
  // without this wait the poll at the end could pass too early.
  await thread.locator('[data-run-status=running]').waitFor()
  await thread.locator('[data-comment-content]').nth(1).waitFor()
  await expect.poll(() => thread.locator('[data-run-status]').count()).toBe(0)
})

it('keeps a half-written comment over a reload and in a second window, and clears it everywhere once it is sent', async () => {
  const [mine, other] = await openTwice()
  await write(mine, 'Half a thought')
  await expect.poll(() => textOf(other).textContent()).toBe('Half a thought')

  await mine.keyboard.type(', and its end')
  await mine.reload()
  await expect.poll(() => textOf(mine).textContent()).toBe('Half a thought, and its end')

  await textOf(other).click()
  // The click can put the caret anywhere in the text. Control+End moves it to the end, so that the
  // full stop lands after "its end".
  await other.keyboard.press('Control+End')
  await other.keyboard.type('.')
  await other.keyboard.press('Control+Enter')
  await comment(mine, 'Half a thought, and its end.').waitFor()
  await expect.poll(() => textOf(mine).textContent()).toBe('')
})
