/*
 * Compares the layouts of the issue list with each other and with the server, and checks that
 * changes and drags don't shift issues at the wrong moment. The variables server and page are
 * replaced before each test, and shown reads the visible order from whichever layout is open.
 * Orders are noted before anything is changed and compared afterwards, so the page must have
 * loaded its issues by the time they are read.
 */
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Page } from 'playwright'
import { beforeEach, expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { cardOf, dragTo, isUnder, showAs } from './support/issue-cards.ts'
import { goTo } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { type Server, startServer } from './support/server.ts'
import { until } from './support/until.ts'

let server: Server
let page: Page
beforeEach(async () => {
  server = await startServer()
  page = await (await startApplication({ server })).window()
})

const stored = (identifier: string) => callServer<Issue>(server, `GET /api/issues/${identifier}`)

/** Returns the identifiers of the visible issues from top to bottom. */
const shown = () =>
  page
    .locator('[data-peek-target]')
    .evaluateAll((all) => all.map(({ textContent }) => /LRK-\d{3}/.exec(textContent ?? '')?.[0]))

it('shows the same issues in the same order as a list, a board, a table, lanes and a chart', async () => {
  await page.getByRole('main').waitFor()
  const { project_id: id } = await stored('LRK-466')
  // The stored state of an earlier visit. All views are grouped by status, so that they show the same order.
  const settings = {
    viewMode: 'list',
    sortBy: 'title',
    sortDirection: 'desc',
    priorityFilters: ['high', 'medium'],
    swimlaneGrouping: 'project',
    tableGrouping: 'status',
    tableHierarchy: false,
    ganttShowCompleted: true,
  }
  // The function runs in the browser and can't see variables of this test, so both strings are
  // passed in. They have to be stored before the project's page opens and reads them.
  await page.evaluate(
    ([key, value]) => localStorage.setItem(key!, value!),
    [`quorvel_issue_surface:project:${id}:larkfield`, JSON.stringify({ state: settings, version: 1 })],
  )
  await goTo(page, `/larkfield/projects/${id}`)
  await page.getByRole('button', { name: /^Issues \d+$/ }).click()
  await page.getByRole('button', { name: 'Show or hide the properties' }).click() // make room for the list
  await page.locator('[data-slot=issue-list-row]').first().waitFor()
  // The order in the list is the reference for the other layouts.
  const listed = await shown()
  const issues = await Promise.all(listed.map((identifier) => stored(identifier!)))
  // Equal sets prove two things: the filters let no other priority through, and both chosen ones
  // occur.
  expect(new Set(issues.map(({ priority }) => priority))).toEqual(new Set(['high', 'medium']))
  const counts = await page.locator('[data-slot=issue-group-header]').allTextContents()

  await showAs(page, 'Board')
  await expect.poll(shown).toEqual(listed)
  expect(await page.locator('[data-qv=board-column] header').allTextContents()).toEqual(counts)

  await showAs(page, 'Table')
  await page.getByRole('columnheader').first().waitFor()
  await expect.poll(shown).toEqual(listed)

  await showAs(page, 'Swimlanes')
  // The lane must show the number of listed issues. Because of exact, a 3 doesn't match a 13.
  await page.getByRole('button', { name: 'lane “Billing”' }).getByText(`${listed.length}`, { exact: true }).waitFor()
  // The issues of a cell are loaded when it becomes visible.
  await page.locator('[data-tab-scroll-root=swimlane]').evaluate((lanes) => lanes.scrollTo({ left: 1e4 }))
  await expect.poll(shown).toEqual(listed)

  await showAs(page, 'Gantt')
  // The chart is expected to show only issues with a start or due date, so its order is worked out
  // here. The swapped arguments of localeCompare sort titles from Z to A, like the setting above.
  const dated = issues
    .filter(({ start_date, due_date }) => start_date ?? due_date)
    .toSorted((one, other) => other.title.localeCompare(one.title))
  // A single issue would have no order to check.
  expect(dated.length).toBeGreaterThan(1)
  await expect.poll(shown).toEqual(dated.map(({ identifier }) => identifier))
})

it('keeps a changed issue in its place, so that the next press, key and step reach the right one', async () => {
  // Needs an open picker. The label "Low" is stored as "low", and the server is asked until it has
  // the new value.
  const choose = async (identifier: string, priority: string) => {
    await page.getByRole('option', { name: priority }).click()
    await expect.poll(async () => (await stored(identifier)).priority).toBe(priority.toLowerCase())
    await page.waitForTimeout(1000) // the list is refetched after the change
  }
  const priorityButton = { name: /^(Urgent|High|Medium|Low)$/ }
  const last = { Table: 'Log every dropped edit', Board: 'Import visits from a shared calendar' }
  for (const layout of ['Table', 'Board'] as const) {
    await showAs(page, layout)
    // Cards that load later could push the button away, so the position is measured only after
    // this card is there.
    await cardOf(page, last[layout]).waitFor()
    // The position is measured once for both clicks. If the first change moved LRK-484, the second
    // click would miss it, and choose would wait in vain for its new priority.
    const { x, y } = (await cardOf(page, 'LRK-484').getByRole('button', priorityButton).boundingBox())!
    for (const priority of ['Low', 'Medium']) {
      await page.mouse.click(x + 8, y + 8)
      await choose('LRK-484', priority)
    }
  }

  // Takes LRK-484 and the issue after it, in the visible order. If LRK-484 weren't shown, indexOf
  // would give -1 and slice only the last issue.
  const [from = '', next = ''] = (await shown()).slice((await shown()).indexOf('LRK-484'))
  await cardOf(page, from).click({ modifiers: ['Shift'], position: { x: 40, y: 40 } })
  const peek = page.locator('[data-issue-peek]')
  // The neighbour was noted before the change. After the new priority, "Next issue" must still
  // lead to it.
  for (const identifier of [from, next]) {
    await peek.getByText(identifier).first().waitFor()
    await peek.getByRole('button', priorityButton).click()
    await choose(identifier, 'High')
    await peek.getByRole('button', { name: 'Next issue' }).click()
  }
  await page.keyboard.press('Escape')

  await showAs(page, 'List')
  await page.locator('[data-slot=issue-list-row]').first().waitFor()
  const inList = await shown()
  await page.keyboard.press('j')
  const cursor = page.locator('[data-cursor]')
  // The walk starts wherever the first J has put the cursor. From index 2, for example, it covers
  // the issues at 2, 3 and 4 in the order from before the changes.
  const start = inList.indexOf(/LRK-\d{3}/.exec((await cursor.textContent()) ?? '')![0])
  for (const identifier of inList.slice(start, start + 3)) {
    await cursor.getByText(identifier!).waitFor()
    await page.keyboard.press('p')
    await choose(identifier!, 'Urgent')
    await page.keyboard.press('j')
  }
})

it('keeps a board still under a dragged card while others move cards, and says why a move was refused', async () => {
  const [mine, theirs] = ['Photo upload over weak connections', 'Import visits from a shared calendar']
  await cardOf(page, theirs).waitFor()
  const started = page.locator('[data-qv=board-column] header', { hasText: 'In progress' })
  const before = await started.textContent()

  const from = (await cardOf(page, mine).boundingBox())!
  const to = (await page.locator('[data-qv=board-column]', { hasText: 'To do' }).first().boundingBox())!
  await page.mouse.move(from.x + 60, from.y + 30)
  await page.mouse.down()
  // Moves sideways at the height of the card, in ten mouse events instead of one jump. The button
  // stays down until the checks below are done.
  await page.mouse.move(to.x + 100, from.y + 30, { steps: 10 })
  // LRK-455 is the issue in theirs. It changes on the server while the other card is still held.
  await callServer(server, 'PATCH /api/issues/LRK-455', { status: 'in_progress' })
  await until('the page to know of it', async () => (await started.textContent()) !== before)
  // The column header has already changed, but the card itself must wait in "Backlog" until the
  // drag ends.
  expect(await isUnder(page, theirs, 'Backlog')).toBe(true)
  await page.mouse.up()
  await until('both to be where they belong', async () =>
    (await Promise.all([isUnder(page, mine, 'To do'), isUnder(page, theirs, 'In progress')])).every(Boolean),
  )

  const reason = 'This issue is being archived.'
  // Refuses changes with a 409 and lets reading through. Addresses with /table/ are exempt,
  // because rows are read there with POST and the board would otherwise fail to load them.
  await page.route('**/api/issues/**', (route) =>
    route.request().method() === 'GET' || route.request().url().includes('/table/')
      ? route.fallback()
      : route.fulfill({ status: 409, json: { error: reason } }),
  )
  await dragTo(page, mine, 'Backlog')
  await page.getByText(reason).waitFor()
  // The refused card must return to "To do", where the first drag left it, and not to its column
  // from the start of the test.
  await until('the card to be back', () => isUnder(page, mine, 'To do'))
})
