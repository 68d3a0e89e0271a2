import { beforeEach, expect, it } from 'vitest'
import type { IssueTableRowsPage } from '@quorvel/core/types/issue-table.ts'
import { startApplication } from './support/application.ts'
import { cardOf, dragTo, isUnder, showAs, timeToOther } from './support/issue-cards.ts'
import { type Server, startServer } from './support/server.ts'
import { until } from './support/until.ts'

let server: Server
beforeEach(async () => void (server = await startServer()))

const openIssues = async () => (await startApplication({ server })).window()

it('shows a new status in every window, and takes back only what the server refuses', async () => {
  const [mine, theirs] = await Promise.all([openIssues(), openIssues()])
  for (const page of [mine, theirs]) await showAs(page, 'Swimlanes')
  const [moved, refused] = ['Remove the polling switch', 'Warn when the queue grows']
  for (const page of [mine, theirs]) await cardOf(page, moved).waitFor()

  // A second, and what a busy machine adds; `npm run bench` measures it.
  expect(await timeToOther(mine, theirs, moved, 'Backlog')).toBeLessThan(4000)

  const reason = 'This issue is being archived.'
  await mine.route('**/api/issues/*/move', (route) => route.fulfill({ status: 409, json: { error: reason } }))
  await dragTo(mine, refused, 'Backlog')
  await mine.getByText(reason).waitFor()
  await until('the card to come back', () => isUnder(mine, refused, 'To do'))
  expect(await isUnder(mine, moved, 'Backlog')).toBe(true)
  expect(await isUnder(theirs, refused, 'To do')).toBe(true)
})

/** The last of the finished issues, as the page sorts them. */
async function lastDone(): Promise<string> {
  let page: IssueTableRowsPage | undefined
  do {
    const answer = await fetch(`${server.url}/api/issues/table/rows`, {
      method: 'POST',
      headers: {
        Authorization: `Bearer ${server.token}`,
        'Content-Type': 'application/json',
        'X-Workspace-Slug': 'larkfield',
      },
      body: JSON.stringify({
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
      }),
    })
    page = (await answer.json()) as IssueTableRowsPage
  } while (page.next_cursor)
  expect(page.total).toBeGreaterThan(100)
  return page.rows.at(-1)!.issue.identifier
}

it('scrolls to the end of a list that is longer than several pages', async () => {
  const page = await openIssues()
  await showAs(page, 'List')
  const last = page.getByText(await lastDone(), { exact: true })
  const { width, height } =
    page.viewportSize() ?? (await page.evaluate(() => ({ width: innerWidth, height: innerHeight })))
  await page.mouse.move(width * 0.7, height / 2)
  const isThere = await until('the last issue', async () => {
    await page.mouse.wheel(0, 3000)
    const more = page.getByRole('button', { name: 'Load more' })
    if (await more.isVisible()) await more.click()
    return last.isVisible()
  })
  expect(isThere).toBe(true)
})
