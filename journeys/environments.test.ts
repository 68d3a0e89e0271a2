/*
 * Takes an environment through its life in the sidebar of an issue: a start that fails, one that
 * succeeds, a look at the log, a stop and a restart. The issue is opened by passing a link to a
 * second start of the application, and the first window shows it. Each step relies on the state
 * that the one before it leaves behind.
 */
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { startServer } from './support/server.ts'

it('starts an environment of an issue, reads its log, stops it and starts it again', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await application.startSecond([
    `quorvel://open/issue?url=${encodeURIComponent(`${server.url}/larkfield/issues/LRK-471`)}`,
  ])
  const section = page.locator('[data-issue-sidebar-section=environments]')
  await section.getByRole('button', { name: 'Start environment' }).click()
  // The practice server lets the first start of this service fail.
  await page.getByRole('menuitem', { name: /The sync service.*pnpm sync/ }).click()
  await section.getByText('Port 4000 is already in use.').waitFor()
  await section.getByRole('button', { name: 'Try again' }).click()

  const row = section.locator('.group\\/environment').filter({ hasText: 'Started just now' })
  await row.hover()
  await row.getByRole('button', { name: 'More actions for sync' }).click()
  await page.getByRole('menuitem', { name: 'View log' }).click()
  await page.getByRole('log').getByText('ready in 840 ms').waitFor()
  await page.keyboard.press('Escape')

  const ended = section.getByRole('button', { name: '1 ended' })
  // The failed first start does not count as ended, so the "1 ended" that appears later stands for
  // the environment that is stopped here.
  expect(await ended.count()).toBe(0)
  await row.hover()
  await row.getByRole('button', { name: 'More actions for sync' }).click()
  await page.getByRole('menuitem', { name: 'Stop', exact: true }).click()
  await ended.click()
  // After the stop, the row is found by its new text, because the locator above looks for "Started
  // just now".
  const stopped = section.locator('.group\\/environment').filter({ hasText: 'Stopped' })
  await stopped.hover()
  await stopped.getByRole('button', { name: 'Restart' }).click()
  await ended.waitFor({ state: 'detached' })
})
