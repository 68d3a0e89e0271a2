import type { CDPSession, Page } from 'playwright'
import { it, onTestFinished } from 'vitest'
import { startServer, type WorkspaceServer } from '@quorvel/workspace-server/server.ts'
import { startStorm } from '@quorvel/workspace-server/testing/storm.ts'
import { startApplication } from '../support/application.ts'
import { showAs } from '../support/issue-cards.ts'
import { callServer } from '../support/call-server.ts'
import { figure, median } from './figure.ts'

/** Returns the processor time of the page's main thread in seconds, and when it was measured. */
async function workOf(session: CDPSession) {
  const { metrics } = await session.send('Performance.getMetrics')
  const valueOf = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? NaN
  return { busy: valueOf('ThreadTime'), at: valueOf('Timestamp') }
}

/** Returns wheel steps that scroll down for a few pages and then back up. */
const upAndDown = (turn: number): number => (turn % 80 < 40 ? 300 : -300)

async function scrollWhile(page: Page, goesOn: (turn: number) => boolean, wayOf = upAndDown) {
  for (let turn = 0; goesOn(turn); turn += 1) {
    await page.mouse.wheel(0, wayOf(turn))
    await page.waitForTimeout(50) // the pace of a mouse wheel
  }
}

async function scrollFromTheTop(page: Page, seconds: number) {
  const end = Date.now() + seconds * 1000
  await page.mouse.wheel(0, -100_000)
  await scrollWhile(page, () => Date.now() < end)
}

/** Returns how deeply the rows are nested in the DOM. */
const depthOf = (page: Page) =>
  page
    .locator('[data-tab-scroll-root=list]')
    .evaluate((list) => list.scrollTop / list.querySelector('[data-peek-target]')!.clientHeight)

/** Renames the first issue of the list and measures the time until the list shows it. */
async function timeToList(page: Page, server: WorkspaceServer, title: string): Promise<number> {
  const row = page.locator('[data-peek-target]').first()
  const id = await row.getAttribute('data-peek-target')
  await callServer(server, `PATCH /api/issues/${id}`, { title })
  const changed = Date.now()
  await page.getByText(title, { exact: true }).first().waitFor()
  return Date.now() - changed
}

it('stays calm among 50,000 issues while 200 of them change each second', { timeout: 240_000 }, async () => {
  const server = await startServer({ variant: 'large' })
  onTestFinished(server.stop)
  const page = await (await startApplication({ server })).window()
  await showAs(page, 'List')
  await page.locator('[data-peek-target]').first().hover()
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')

  const shareDuring = async (work: () => Promise<void>) => {
    const before = await workOf(session)
    await work()
    const after = await workOf(session)
    return ((after.busy - before.busy) / (after.at - before.at)) * 100
  }
  const timeOfChange = async (name: string) => {
    const times: number[] = []
    for (let turn = 1; turn <= 5; turn += 1) times.push(await timeToList(page, server, `${name} ${turn}`))
    return median(times)
  }

  const stopStorm = startStorm(server.store, 200)
  onTestFinished(stopStorm)
  const what = '200 changes a second among 50,000 issues'
  figure(`${what}: thread`, await shareDuring(() => page.waitForTimeout(10_000)), '%', 30)
  figure(`${what}: thread while scrolling`, await shareDuring(() => scrollFromTheTop(page, 10)), '%', 30)

  await page.mouse.wheel(0, -100_000)
  await scrollWhile(page, (turn) => turn < 40)
  if ((await depthOf(page)) < 200) throw new Error('The list is not scrolled down over several pages')
  figure(`${what}: thread, scrolled down`, await shareDuring(() => page.waitForTimeout(10_000)), '%', 30)

  await page.mouse.wheel(0, -100_000)
  figure(`${what}: a change in the list`, await timeOfChange('Renamed'), 'ms', 2000)
  let isChanging = true
  const [meanwhile] = await Promise.all([
    timeOfChange('Renamed in passing').finally(() => (isChanging = false)),
    // The distance is limited, so that the first row stays visible.
    scrollWhile(
      page,
      () => isChanging,
      (turn) => (turn % 2 === 0 ? 20 : -20),
    ),
  ])
  figure(`${what}: a change while scrolling`, meanwhile, 'ms', 2000)

  stopStorm()
  await page.waitForTimeout(3000) // for the last requests
  const calm = await shareDuring(() => scrollFromTheTop(page, 10))
  figure('No changes among 50,000 issues: thread while scrolling', calm, '%')

  // The same scrolling on an empty page, because the values above include the work of the browser and the test driver.
  await page.evaluate(() => {
    const blank = document.body.appendChild(document.createElement('div'))
    blank.style.cssText = 'position: fixed; inset: 0; z-index: 100; overflow: scroll'
    blank.appendChild(document.createElement('div')).style.height = '20000px'
  })
  figure('Nothing at all: thread while scrolling', await shareDuring(() => scrollFromTheTop(page, 5)), '%')
})
