import { join } from 'node:path'
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startServer as startSecondServer } from '@quorvel/workspace-server/server.ts'
import { places } from '../scripts/places.mjs'
import { startApplication } from './support/application.ts'
import { cardOf, dragTo, isUnder } from './support/issue-cards.ts'
import { openIssueWindow } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

it('says so when the server is away, and every window is up to date once it is back', async () => {
  const data = join(places.data, 'outage')
  const server = await startServer({ data })
  const application = await startApplication({ server })
  const page = await application.window()
  const title = 'Webhook retries stop after the first 500'
  await cardOf(page, title).waitFor()
  const issue = await openIssueWindow(application, page, 'LRK-485')
  await issue.getByText(title).first().waitFor()
  const loads = () => Promise.all([page, issue].map((each: Page) => each.evaluate(() => performance.timeOrigin)))
  const loaded = await loads()

  await server.stop()
  await dragTo(page, title, 'Backlog')
  await page.getByText('Could not reach the server. Check your connection.').waitFor()
  await until('the card to come back', () => isUnder(page, title, 'To do'))

  // Changes the issue through a server on another port, to which no window is connected.
  const second = await startSecondServer({ variant: 'demo', data: join(data, 'workspace.db') })
  await callServer(second, 'PATCH /api/issues/LRK-485', { title: 'Webhooks are tried again' })
  await second.stop()

  await server.startAgain()
  await cardOf(page, 'Webhooks are tried again').waitFor()
  await issue.getByText('Webhooks are tried again').first().waitFor()
  expect(await loads()).toEqual(loaded)
})
