import type { CDPSession, Page } from 'playwright'
import { it, onTestFinished } from 'vitest'
import { startServer, type WorkspaceServer } from '@quorvel/workspace-server/server.ts'
import { startStorm } from '@quorvel/workspace-server/testing/storm.ts'
import { startApplication } from '../support/application.ts'
import { showAs } from '../support/issue-cards.ts'
import { figure, median } from './figure.ts'

/** Seconds that the page's thread has worked, apart from those in which others had the processor, and the time of that. */
async function workOf(session: CDPSession) {
  const { metrics } = await session.send('Performance.getMetrics')
  const valueOf = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? NaN
  return { busy: valueOf('ThreadTime'), at: valueOf('Timestamp') }
}

async function scrollUpAndDown(page: Page, seconds: number) {
  const end = Date.now() + seconds * 1000
  for (let turn = 0; Date.now() < end; turn += 1) {
    await page.mouse.wheel(0, turn % 80 < 40 ? 300 : -300)
    await page.waitForTimeout(50) // a hand at the wheel
  }
}

/** Renames the first issue of the list, and waits until the list says so. */
async function timeToList(
  page: Page,
  { url, token }: Pick<WorkspaceServer, 'url' | 'token'>,
  title: string,
): Promise<number> {
  const row = page.locator('[data-peek-target]').first()
  const id = await row.getAttribute('data-peek-target')
  await fetch(`${url}/api/issues/${id}`, {
    method: 'PATCH',
    headers: {
      Authorization: `Bearer ${token}`,
      'Content-Type': 'application/json',
      'X-Workspace-Slug': 'larkfield',
    },
    body: JSON.stringify({ title }),
  })
  const changed = Date.now()
  await page.getByText(title, { exact: true }).first().waitFor()
  return Date.now() - changed
}

it('stays calm among 50,000 issues while 200 of them change each second', { timeout: 240_000 }, async () => {
  const server = await startServer({ variant: 'large' })
  onTestFinished(server.stop)
  const page = await (await startApplication({ server: { ...server, appUrl: server.url } })).window()
  await showAs(page, 'List')
  await page.locator('[data-peek-target]').first().hover()
  onTestFinished(startStorm(server.store, 200))
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')

  const shareDuring = async (work: () => Promise<void>) => {
    const before = await workOf(session)
    await work()
    const after = await workOf(session)
    return ((after.busy - before.busy) / (after.at - before.at)) * 100
  }
  const looking = await shareDuring(() => page.waitForTimeout(10_000))
  figure('200 changes a second among 50,000 issues: thread', looking, '%', 30)
  const scrolling = await shareDuring(() => scrollUpAndDown(page, 10))
  figure('200 changes a second among 50,000 issues: thread while scrolling', scrolling, '%')
  await page.mouse.wheel(0, -100_000)
  const times: number[] = []
  for (let turn = 1; turn <= 5; turn += 1) times.push(await timeToList(page, server, `Renamed ${turn}`))
  figure('200 changes a second among 50,000 issues: a change in the list', median(times), 'ms', 2000)
})
