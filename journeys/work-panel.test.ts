import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

const panelOf = (page: Page) => page.locator('[data-slot=space-panel]')
const button = (page: Page, name: string) => panelOf(page).getByRole('button', { name, exact: true })
const link = (page: Page, name: string) => panelOf(page).getByRole('link', { name, exact: true })
/** Waits until "Customer portal" is in the folder "In the office", which comes before the folder "On the road". */
const portalIsInOffice = (page: Page) =>
  until('the project to be in the folder', async () => {
    const rows = await panelOf(page).locator('[data-drag-kind=project-row]').allInnerTexts()
    const names = rows.map((row) => row.split('\n').at(-1))
    return names.includes('Customer portal') && names.indexOf('Customer portal') < names.indexOf('On the road')
  })
/** Returns the texts of the highlighted rows. */
const highlightedRows = (page: Page) => panelOf(page).locator('[data-active=true]').allInnerTexts()

async function dropOn(page: Page, dragged: string, target: string) {
  await link(page, dragged).scrollIntoViewIfNeeded()
  const [from, to] = [(await link(page, dragged).boundingBox())!, (await button(page, target).boundingBox())!]
  await page.mouse.move(from.x + 60, from.y + 12)
  await page.mouse.down()
  await page.mouse.move(from.x + 70, from.y + 18, { steps: 3 })
  await page.mouse.move(to.x + 60, to.y + to.height / 2, { steps: 8 })
  await page.mouse.up()
}

it('lights one row for an issue, keeps it in place when it is done, and keeps projects where they were dropped', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await button(page, 'In the office').click()
  await dropOn(page, 'Customer portal', 'In the office')
  await portalIsInOffice(page)
  await page.getByRole('heading', { name: 'Backlog' }).or(page.getByText('LRK-451')).first().waitFor() // a drop must not open a page

  await link(page, 'Dispatch').hover()
  await button(page, 'Issues in Dispatch').click()
  const issues = panelOf(page).locator('[data-sidebar-list^="project:"]')
  const row = issues.locator('li').nth(1)
  const title = (await row.locator('[data-issue-id]').innerText()).split('\n')[0]!
  await row.locator('[data-issue-id]').click()
  await until('only this row to be lit', async () => (await highlightedRows(page)).join().startsWith(title))
  expect(await highlightedRows(page)).toHaveLength(1)

  await row.getByRole('button').first().click()
  await page.getByRole('option', { name: 'Done' }).click()
  await until('the issue to be done', () => row.getByRole('button', { name: 'Done' }).isVisible())
  expect(await row.innerText()).toContain(title)
  await issues.locator('[data-issue-id]').first().click()
  await until(
    'the finished issue to leave the list',
    async () => !(await issues.allInnerTexts()).join().includes(title),
  )

  await application.quit()
  const again = await (await application.startAgain()).window()
  await portalIsInOffice(again)
})
