/*
 * Works through the inbox by keyboard and mouse and compares the page with what the server holds.
 * Each test gets its own server and window from openInbox, along with a function that calls this
 * server past the page. The first entry of GET /api/inbox serves as the expected issue, so in the
 * first two tests J must open the same one that the server lists first.
 */
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { goTo } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'

const title = (page: Page) => page.locator('.issue-page').getByRole('heading', { level: 1 })
const bar = (page: Page) => page.locator('[data-inbox-bar]')
const rows = (page: Page) => page.locator('[data-inbox-row]')

async function openInbox() {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await goTo(page, '/larkfield/inbox')
  await page.getByText('Pick a notification').waitFor()
  /** Changes something as the user's other window would. */
  const elsewhere = (line: string, body?: object) =>
    callServer<{ id: string; issue_title: string }[]>(server, line, body)
  return { page, elsewhere }
}

it('opens one issue after the other by keyboard, and types the same letters into a comment', async () => {
  const { page, elsewhere } = await openInbox()
  const [first] = await elsewhere('GET /api/inbox')
  await page.keyboard.press('j')
  await expect.poll(() => title(page).textContent()).toBe(first?.issue_title)
  await bar(page).getByRole('button', { name: 'Snooze' }).waitFor()
  await page.keyboard.press('h')
  await page.getByRole('menu').waitFor()
  await page.keyboard.press('Escape')
  // The focus must not be in the title, where the next letter would be typed.
  await expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel)).toBe('Snooze')
  await page.locator('[data-qv=comment-composer]').getByRole('textbox').click()
  // The comment field has the focus now, so E must become text and leave the open issue alone.
  await page.keyboard.type('e')
  await expect.poll(() => title(page).textContent()).toBe(first?.issue_title)
  await page.keyboard.press('Backspace')
  // A focused link takes the keyboard out of the text field, so that the next E works as a
  // shortcut again.
  await rows(page).first().getByRole('link').focus()
  await page.keyboard.press('e')
  await expect.poll(() => title(page).textContent()).not.toBe(first?.issue_title)
  const ids = async () => (await elsewhere('GET /api/inbox')).map(({ id }) => id)
  // The server must have let go of the issue before Z is pressed. Otherwise the last check could
  // pass on a list that never changed.
  await expect.poll(ids).not.toContain(first?.id)
  await page.keyboard.press('z')
  await expect.poll(ids).toContain(first?.id)
})

it('keeps the open issue in its place when another window archives it, and names what was done to it here', async () => {
  const { page, elsewhere } = await openInbox()
  const [first] = await elsewhere('GET /api/inbox')
  await page.keyboard.press('j')
  await bar(page).getByRole('button', { name: 'Archive' }).waitFor()
  // The page itself does nothing here. When its button turns from "Archive" to "Restore", it has
  // heard of the change and still shows the issue.
  await elsewhere(`POST /api/inbox/${first?.id}/archive`)
  await bar(page).getByRole('button', { name: 'Restore' }).click()
  await bar(page).getByRole('button', { name: 'Archive' }).waitFor()

  await bar(page).getByRole('button').first().click()
  await page.getByRole('option', { name: 'Done' }).click()
  // With "attached", the text has to be in the document but needn't be visible.
  await bar(page).getByText('Moved to Done').waitFor({ state: 'attached' })
  expect(await title(page).textContent()).toBe(first?.issue_title)
})

it('brings a snoozed issue back by itself', async () => {
  const { page, elsewhere } = await openInbox()
  const [first] = await elsewhere('GET /api/inbox')
  const row = rows(page).filter({ hasText: first?.issue_title })
  await row.waitFor()
  const snoozeFor = (milliseconds: number) => {
    // The server takes the end of the snooze, not its length. At 12:00:00 UTC, 3000 gives
    // 12:00:03.000Z.
    const until = new Date(Date.now() + milliseconds).toISOString()
    return elsewhere(`POST /api/inbox/${first?.id}/snooze`, { until })
  }
  // Snoozes for an hour, and shortens this only after the row has disappeared. A slow page could miss a short snooze.
  await snoozeFor(3_600_000)
  await row.waitFor({ state: 'detached' })
  await snoozeFor(3000)
  await expect.poll(() => row.count()).toBe(1)
})
