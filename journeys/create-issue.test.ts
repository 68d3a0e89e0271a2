/*
 * Tests the dialog for a new issue: filling it in by keyboard, keeping its words through a reload,
 * a refusal and a close, and holding back a hover card during typing. Each test gets a fresh
 * server in the shared variable, which has to be set before the application starts and which
 * stored reads later. openByKey returns only once the title has the caret, so a test can type
 * directly after it.
 */
import type { Page } from 'playwright'
import { beforeEach, expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { cardOf, showAs } from './support/issue-cards.ts'
import { callServer } from './support/call-server.ts'
import { type Server, startServer } from './support/server.ts'
import { until } from './support/until.ts'

let server: Server
// The void discards the assigned value, because Vitest takes a function that a beforeEach hook
// returns for a clean-up.
beforeEach(async () => void (server = await startServer()))

const dialogOf = (page: Page) => page.getByRole('dialog', { name: 'New issue' })
const titleOf = (page: Page) => dialogOf(page).getByRole('textbox', { name: 'Issue title' })
const descriptionOf = (page: Page) => dialogOf(page).getByRole('textbox', { name: 'Description' })

/** Returns the issue with this title from the server. */
async function stored(title: string) {
  // The title becomes part of a query string, so its spaces are encoded: "Gauges freeze" turns
  // into "Gauges%20freeze". The issue is then read in full by the id of the first hit. Without a
  // hit, issues[0] is undefined and the next call throws.
  const search = `GET /api/issues/search?q=${encodeURIComponent(title)}`
  const { issues } = await callServer<{ issues: { id: string }[] }>(server, search)
  return callServer(server, `GET /api/issues/${issues[0]!.id}`)
}

async function openByKey(page: Page) {
  await page.getByRole('button', { name: 'New issue' }).last().waitFor()
  await page.mouse.click(1277, 797) // a click outside the page's fields, so that the shortcuts work
  await page.keyboard.press('c')
  await until('the caret in the title', () => titleOf(page).evaluate((title) => title === document.activeElement))
}

it('creates an issue by keyboard alone, and shows it in the list at once', async () => {
  const page = await (await startApplication({ server })).window()
  await showAs(page, 'List')
  await openByKey(page)
  await page.keyboard.type('Gauges freeze below zero')
  await page.keyboard.press('Tab')
  await page.keyboard.type('Two stations stopped last night.')

  // Opens the list behind a pill with focus and Enter, without the pointer. The wait for the
  // option makes sure that the list is there before the words are typed, and the second Enter
  // takes the entry that they lead to.
  const choose = async (pill: string, words: string, option: RegExp) => {
    await dialogOf(page).getByRole('button', { name: pill, exact: true }).focus()
    await page.keyboard.press('Enter')
    await page.getByRole('option', { name: option }).first().waitFor()
    await page.keyboard.type(words)
    await page.keyboard.press('Enter')
  }
  await choose('Unassigned', 'Mira', /Mira/)
  await choose('Labels', 'sync', /sync/i)
  await page.keyboard.press('Escape') // the list stays open, because several can be chosen
  await page.keyboard.press('Control+Enter')

  await page.getByText('Issue created').waitFor()
  await cardOf(page, 'Gauges freeze below zero').waitFor()
  await dialogOf(page).waitFor({ state: 'detached' })
  // Compares only the fields that are named here. Arrays must agree in length, though, so a second
  // label would fail the test.
  expect(await stored('Gauges freeze below zero')).toMatchObject({
    description: 'Two stations stopped last night.',
    assignee_type: 'member',
    labels: [{ name: 'sync' }],
  })
})

it('loses no word of an issue that is closed, refused or reloaded', async () => {
  const page = await (await startApplication({ server })).window()
  // Set before the page is reloaded, because requests of a page that is already open can get past a new route.
  await page.route('**/api/issues', (route) =>
    route.request().method() === 'POST'
      ? route.fulfill({ status: 422, json: { error: 'This workspace is full.' } })
      : route.fallback(),
  )
  await openByKey(page)
  await page.keyboard.type('Half a thought')
  await page.keyboard.press('Tab')
  await page.keyboard.type('and the rest of it')
  // Both fields have to match, so losing either one counts as a loss. The title is read as the
  // value of an input, the description as text content.
  const isWhole = async () =>
    (await titleOf(page).inputValue()) === 'Half a thought' &&
    (await descriptionOf(page).textContent()) === 'and the rest of it'

  await page.reload() // immediately after typing
  await openByKey(page)
  await until('the words from before the reload', isWhole)

  // openByKey has left the caret in the title, where Enter sends the issue. The route above
  // refuses it with status 422.
  await page.keyboard.press('Enter')
  await page.getByText('This workspace is full.').waitFor()
  await page.getByRole('button', { name: 'Keep editing' }).click()
  await until('the refused words', isWhole)

  await dialogOf(page).getByRole('button', { name: 'Close' }).click()
  await until('the dialog to go', async () => (await dialogOf(page).count()) === 0)
  await openByKey(page)
  await expect.poll(isWhole).toBe(true)
})

it('opens no card over the text when a mention appears under the resting pointer', async () => {
  const page = await (await startApplication({ server })).window()
  await openByKey(page)
  await page.keyboard.press('Tab')
  // The position counts from the top left corner of the field. The pointer is put there before the
  // typing, so that the mention later appears beneath it without a movement of the mouse.
  await descriptionOf(page).hover({ position: { x: 70, y: 11 } })
  await page.keyboard.type('See @offline edits', { delay: 40 })
  await page.getByRole('option', { name: /Offline edits are lost/ }).waitFor()
  await page.keyboard.press('Enter')
  const mention = descriptionOf(page).getByRole('link', { name: /Offline edits/ })
  await mention.waitFor()
  await page.waitForTimeout(1200) // a card would have come by now
  const card = page.locator('[data-slot=hover-card-content]')
  expect(await card.count()).toBe(0)
  // The counterpart to the check above: a real movement onto the mention does open the card, so
  // its absence before was not for want of one.
  await mention.hover()
  await card.waitFor()
})
