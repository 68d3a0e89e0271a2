import { readFileSync } from 'node:fs'
import type { Page } from 'playwright'
import { beforeEach, expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { cardOf } from './support/issue-cards.ts'
import { callServer } from './support/call-server.ts'
import { type Server, startServer } from './support/server.ts'

const TITLE = 'Report on the winter pilot'

let server: Server
beforeEach(async () => void (server = await startServer()))

async function start() {
  const application = await startApplication({ server })
  const page = await application.window()
  await cardOf(page, TITLE).click()
  await page.getByRole('textbox', { name: 'Description' }).waitFor()
  return { application, page }
}

async function readIssue() {
  const { issues } = await callServer<{ issues: { id: string; title: string }[] }>(server, 'GET /api/issues?limit=200')
  const { id } = issues.find(({ title }) => title === TITLE)!
  return callServer<{ id: string; description: string }>(server, `GET /api/issues/${id}`)
}

/** Records messages from documents in frames that are not part of the application's own protocol. */
const listen = (page: Page) =>
  page.evaluate(() => {
    const heard: unknown[] = []
    Object.assign(window, { heard })
    addEventListener('message', ({ data }) => data?.said && heard.push(data.said))
  })
const heard = (page: Page) => page.evaluate(() => (window as unknown as { heard: unknown[] }).heard)

it('runs an HTML block that reaches nothing of the application', async () => {
  const { application, page } = await start()
  await listen(page)
  const attempts = {
    storage: 'localStorage.length',
    parent: 'parent.desktopAPI',
    bridge: 'String(window.desktopAPI)',
    window: 'String(open("https://example.com"))',
    top: 'top.location.replace("https://example.com")',
  }
  const scripts = Object.entries(attempts).map(
    ([name, code]) =>
      `<script>try { result = ${code} } catch (error) { result = error.name } parent.postMessage({ said: '${name} ' + result }, '*')</script>`,
  )
  const description = ['```html', ...scripts, '```'].join('\n')
  const { id } = await readIssue()
  await callServer(server, `PATCH /api/issues/${id}`, { description })
  await expect
    .poll(() => heard(page))
    .toEqual(['storage SecurityError', 'parent SecurityError', 'bridge undefined', 'window null', 'top SecurityError'])
  expect((await application.shell.records()).openedAddresses).toEqual([])
})

it('saves the new title and code of a diagram in a description, and exports what it shows', async () => {
  const { application, page } = await start()
  const diagram = page.locator('[data-dynamic-block=mermaid]').first()
  await diagram.getByRole('button', { name: 'From order to driver' }).click()
  await page.keyboard.type('Order to driver')
  await page.keyboard.press('Enter')
  await diagram.hover()
  await diagram.getByRole('tab', { name: 'Code' }).click()
  await diagram.locator('pre').click({ position: { x: 60, y: 20 } })
  await page.keyboard.press('End')
  await page.keyboard.type('\n  plan --> lunch[Lunch]')
  await expect
    .poll(async () => (await readIssue()).description)
    .toMatch(/```mermaid title="Order to driver"\nflowchart LR\n {2}plan --> lunch\[Lunch\]\n/)

  await diagram.getByRole('tab', { name: 'Preview' }).click()
  await diagram.frameLocator('iframe').getByText('Lunch').waitFor()
  await diagram.getByRole('button', { name: 'Show in full window' }).click()
  for (const kind of ['PNG', 'SVG']) {
    await page.getByRole('dialog').getByRole('button', { name: 'Export' }).click()
    await page.getByRole('menuitem', { name: kind }).click()
  }
  const downloads = async () => (await application.shell.records()).downloads
  await expect.poll(async () => (await downloads()).map(({ state }) => state)).toEqual(['completed', 'completed'])
  const files = (await downloads()).map(({ path }) => readFileSync(path))
  expect(files.find((file) => file.subarray(1, 4).toString() === 'PNG')?.length).toBeGreaterThan(5000)
  expect(files.map(String).find((text) => text.startsWith('<svg'))).toContain('Lunch')
})

it('comes back to an HTML file where it was left, and to chosen column widths after a restart', async () => {
  const { application, page } = await start()
  const column = page.getByRole('separator', { name: 'Resize the column “Depot”' })
  await column.focus()
  for (let step = 0; step < 5; step += 1) await page.keyboard.press('Shift+ArrowRight')
  const width = () => page.getByRole('columnheader', { name: 'Depot' }).evaluate((cell) => cell.clientWidth)
  const chosen = await width()

  await page
    .getByRole('button', { name: /toll-calculator\.html/ })
    .first()
    .click()
  const address = page.getByRole('textbox', { name: 'Address within the file' })
  await address.fill('s=bridge')
  await address.press('Enter')
  // The tab that was left keeps its viewer, hidden, until it has closed.
  const document = page.frameLocator('iframe[title="toll-calculator.html"] >> visible=true')
  await document.getByRole('heading', { name: 'Bridge' }).waitFor()
  await page.getByRole('button', { name: 'More actions for this file' }).click()
  await page.getByRole('menuitem', { name: 'Open in new tab' }).click()
  await document.getByRole('heading', { name: 'Bridge' }).waitFor()
  await expect.poll(() => address.inputValue()).toBe('?s=bridge')
  const scrolled = () => document.locator('html').evaluate((root) => Math.round(root.scrollTop))
  await document.locator('html').evaluate((root) => root.scrollTo(0, 400))
  await expect.poll(scrolled).toBe(400)

  await page.getByRole('tab', { name: new RegExp(TITLE) }).click()
  await page.getByRole('textbox', { name: 'Description' }).waitFor()
  await page.getByRole('tab', { name: /toll-calculator/ }).click()
  await document.getByRole('heading', { name: 'Bridge' }).waitFor()
  await expect.poll(scrolled).toBe(400)
  await expect.poll(() => address.inputValue()).toBe('?s=bridge')

  await page.getByRole('tab', { name: new RegExp(TITLE) }).click()
  await application.quit()
  const again = await (await application.startAgain()).window()
  await expect
    .poll(() => again.getByRole('columnheader', { name: 'Depot' }).evaluate((cell) => cell.clientWidth))
    .toBe(chosen)
})
