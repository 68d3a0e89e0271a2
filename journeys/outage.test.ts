import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { expect, it, onTestFinished } from 'vitest'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { startServer } from '@quorvel/workspace-server/server.ts'
import { startApplication } from './support/application.ts'
import { cardOf, dragTo, isUnder } from './support/issue-cards.ts'
import { until } from './support/until.ts'

// The preload bridge. It exists only in the page, where the callbacks of evaluate() run.
declare const desktopAPI: DesktopAPI

it(
  'says so when the server is away, and every window is up to date once it is back',
  { timeout: 120_000 },
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'outage-'))
    const start = (port = 0) => startServer({ variant: 'demo', data: join(folder, 'data.db'), port })
    let server = await start()
    onTestFinished(async () => {
      await server.stop()
      rmSync(folder, { recursive: true })
    })
    const { url, wsUrl, token } = server
    const application = await startApplication({ server: { url, wsUrl, appUrl: url, token } })
    const page = await application.window()
    const title = 'Webhook retries stop after the first 500'
    await cardOf(page, title).waitFor()
    const path = '/larkfield/issues/LRK-485'
    const issue = await application.nextWindow(() =>
      page.evaluate((place) => desktopAPI.openIssueWindow({ path: place, title: '' }), path),
    )
    await issue.getByText(title).first().waitFor()
    const loads = () => Promise.all([page, issue].map((each: Page) => each.evaluate(() => performance.timeOrigin)))
    const loaded = await loads()

    await server.stop()
    await dragTo(page, title, 'Backlog')
    await page.getByText('Could not reach the server. Check your connection.').waitFor()
    await until('the card to come back', () => isUnder(page, title, 'To do'))

    // Changes the issue while no window is connected.
    server = await start()
    const change = await fetch(`${server.url}/api/issues/LRK-485`, {
      method: 'PATCH',
      headers: {
        authorization: `Bearer ${token}`,
        'x-workspace-slug': 'larkfield',
        'content-type': 'application/json',
      },
      body: JSON.stringify({ title: 'Webhooks are tried again' }),
    })
    expect(change.status).toBe(200)
    await server.stop()

    server = await start(Number(new URL(url).port))
    await cardOf(page, 'Webhooks are tried again').waitFor()
    await issue.getByText('Webhooks are tried again').first().waitFor()
    expect(await loads()).toEqual(loaded)
  },
)
