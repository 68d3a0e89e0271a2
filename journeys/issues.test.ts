/*
 * Follows status changes across two windows on one server, and scrolls a long list to its end. In
 * the first test, one window makes the changes by keyboard and the other only shows them. The
 * refusal is set up after the first change has arrived, so that one change stands and the other
 * has to be undone. The second test asks the server which issue is last and then looks for it in
 * the page.
 */
import { beforeEach, expect, it } from 'vitest'
import type { IssueTableRowsPage } from '@quorvel/core/types/issue-table.ts'
import { startApplication } from './support/application.ts'
import { cardOf, isUnder, showAs } from './support/issue-cards.ts'
import { callServer } from './support/call-server.ts'
import { type Server, startServer } from './support/server.ts'
import { until } from './support/until.ts'

let server: Server
beforeEach(async () => void (server = await startServer()))

const openIssues = async () => (await startApplication({ server })).window()

it('shows a new status in every window, and takes back only what the server refuses', async () => {
  const theirs = await openIssues() // shown as a board
  const mine = await openIssues()
  await showAs(mine, 'List')
  // The first and the last issue in "Backlog".
  const [changed, refused] = ['Photo upload over weak connections', 'Import visits from a shared calendar']
  const isListed = async (title: string, status: string) =>
    (await cardOf(mine, title).getAttribute('data-status')) === status
  const peek = mine.getByRole('complementary', { name: 'Side peek' })
  // The shortcut applies to the issue in the peek. Without the wait, S could still reach the one
  // shown before.
  const changePeeked = async (identifier: string, status: string) => {
    await peek.getByText(identifier, { exact: true }).waitFor()
    await mine.keyboard.press('s')
    await mine.getByRole('option', { name: status }).click()
  }

  // The other window must show the card before the change, so that it has to update a board that
  // is already there.
  await cardOf(theirs, changed).waitFor()
  await cardOf(mine, changed).hover()
  await mine.keyboard.press('Space')
  await changePeeked('LRK-451', 'To do')
  await until('the other window to show it', () => isUnder(theirs, changed, 'To do'))
  await until('the list to show it', () => isListed(changed, 'todo'))

  const reason = 'This issue is being archived.'
  // Affects this window alone. The single star doesn't match deeper addresses such as
  // /api/issues/table/rows, so rows still load.
  await mine.route('**/api/issues/*', (route) =>
    route.request().method() === 'GET' ? route.fallback() : route.fulfill({ status: 409, json: { error: reason } }),
  )
  // J continues in "Backlog", although the issue has moved to "To do".
  await mine.keyboard.press('j')
  // Separates the two steps: the peek must have arrived at LRK-464 before J is pressed again.
  await peek.getByText('LRK-464', { exact: true }).waitFor()
  await mine.keyboard.press('j')
  await changePeeked('LRK-455', 'In progress')
  await mine.getByText(reason).waitFor()
  await until('the old status to come back', () => isListed(refused, 'backlog'))
  // Undoing the refused change must not touch the accepted one, and the other window must never
  // have moved the refused card.
  expect(await isListed(changed, 'todo')).toBe(true)
  expect(await isUnder(theirs, refused, 'Backlog')).toBe(true)
})

/** Returns the title of the last finished issue in the page's order. */
async function lastDone(): Promise<string> {
  let page: IssueTableRowsPage | undefined
  do {
    // The first request has no cursor, and each later one passes on the cursor of the page before.
    // With 120 finished issues, this takes three requests, for 50, 50 and 20 rows.
    page = await callServer<IssueTableRowsPage>(server, 'POST /api/issues/table/rows', {
      query: {
        scope: { kind: 'workspace' },
        filters: { include_sub_issues: true },
        sort: { field: 'updated_at', direction: 'desc' },
      },
      group: { kind: 'status' },
      group_key: 'status:done',
      hierarchy: { enabled: false },
      parent_id: null,
      page: { limit: 50, cursor: page?.next_cursor ?? null },
    })
  } while (page.next_cursor)
  // At 50 rows a page, more than 100 issues need at least three pages.
  expect(page.total).toBeGreaterThan(100)
  return page.rows.at(-1)!.issue.identifier
}

it('scrolls to the end of a list that is longer than several pages', async () => {
  const page = await openIssues()
  await showAs(page, 'List')
  const last = page.getByText(await lastDone(), { exact: true })
  // Playwright gives null if the window has no fixed viewport. The page is then asked for its own
  // size.
  const { width, height } =
    page.viewportSize() ?? (await page.evaluate(() => ({ width: innerWidth, height: innerHeight })))
  // The wheel scrolls what is under the mouse, so the mouse has to be over the list. In a window
  // of 1000 by 800, it goes to 700, 400.
  await page.mouse.move(width * 0.7, height / 2)
  // Repeats wheel, button and check until the issue is visible. As isVisible answers at once, a
  // missing button holds nothing up.
  const isThere = await until('the last issue', async () => {
    await page.mouse.wheel(0, 3000)
    const more = page.getByRole('button', { name: 'Load more' })
    if (await more.isVisible()) await more.click()
    return last.isVisible()
  })
  expect(isThere).toBe(true)
})
