/*
 * Goes through a list of issues with nothing but the keyboard: it moves the cursor, opens the side
 * peek, changes status and assignee, and ends on the page of an issue. The cursor in the list and
 * the issue in the peek have to stay together, so the test compares one with the other after its
 * steps. Changes made through choose are also checked on the server.
 */
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { showAs } from './support/issue-cards.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

/** Opens a picker with a shortcut, searches and selects the first result. */
async function choose(page: Page, key: string, search: string) {
  await page.keyboard.press(key)
  await page.getByRole('combobox').waitFor()
  await page.keyboard.type(search)
  await page.keyboard.press('Enter')
  // The picker must be gone before the next shortcut, which would otherwise be typed into its
  // search.
  await page.getByRole('combobox').waitFor({ state: 'detached' })
}

it('works through the issues without the mouse', async () => {
  const server = await startServer()
  const page = await (await startApplication({ server })).window()
  await showAs(page, 'List')
  await page.locator('[data-slot=issue-list-row]').first().waitFor()
  const cursor = page.locator('[data-cursor]')
  const peek = page.getByRole('complementary', { name: 'Side peek' })
  const peeked = peek.getByText(/^LRK-\d+$/).first()
  // The texts are noted before the first key, as the order that the cursor has to follow.
  const rows = await page.locator('[data-peek-target]').evaluateAll((all) => all.map(({ textContent }) => textContent))

  for (const row of [0, 1, 2]) {
    await page.keyboard.press('ArrowDown')
    await expect.poll(() => cursor.textContent()).toBe(rows[row])
  }
  // Three presses down end at index 2, so K goes back to index 1, the row whose identifier is read
  // next.
  await page.keyboard.press('k')
  const identifier = /[A-Z]+-\d+/.exec(rows[1]!)![0]
  await page.keyboard.press('Space')
  await peek.getByText(identifier).waitFor()

  await choose(page, 's', 'in pro')
  await choose(page, 'a', 'Ana')
  const ana = peek.getByRole('button', { name: 'Ana Duarte' })
  await ana.waitFor()
  await until('the server to have both changes', async () => {
    const { status, assignee_type: assignee } = await callServer<Issue>(server, `GET /api/issues/${identifier}`)
    return status === 'in_progress' && assignee === 'member'
  })

  // Any other issue counts as the next one. What the peek then shows is where the cursor must be
  // after it closes.
  const worked = await peeked.textContent()
  await page.keyboard.press('j')
  await until('the next issue', async () => (await peeked.textContent()) !== worked)
  const next = await peeked.textContent()
  await page.keyboard.press('Escape')
  await peek.waitFor({ state: 'detached' })
  await expect.poll(() => cursor.textContent()).toContain(next)
  await page.keyboard.press('Enter')
  // The cursor belongs to the list, so its absence shows that the list has given way to the issue.
  await until('the page of the issue', async () => (await cursor.count()) === 0)
})
