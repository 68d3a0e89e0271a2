import { expect, it } from 'vitest'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { startApplication } from './support/application.ts'
import { cardOf } from './support/issue-cards.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'

it('follows a run while it works, stops it, and starts it again once', async () => {
  const server = await startServer()
  const agents = await callServer<{ id: string; name: string }[]>(server, 'GET /api/agents')
  const title = 'Keep the photos practice:long'
  const fern = agents.find(({ name }) => name === 'Fern')!
  const issue = await callServer<Issue>(server, 'POST /api/issues', {
    title,
    status: 'todo',
    assignee_type: 'agent',
    assignee_id: fern.id,
  })
  const page = await (await startApplication({ server })).window()
  await cardOf(page, title).getByRole('link').first().click()
  await page.getByRole('button', { name: 'Fern is working' }).waitFor()
  // Wait for the plugin in the side panel. The list of runs is below it, and moves down when the plugin appears.
  await page.frameLocator('iframe').frameLocator('iframe').getByText('Customer called').waitFor()

  const row = page.locator('[data-log-run]').first()
  await row.hover()
  await row.getByRole('button', { name: 'View transcript' }).click()
  const dialog = page.getByRole('dialog', { name: 'Transcript of Fern' })
  const steps = dialog.locator('[data-step]')
  await steps.first().waitFor()
  const before = await steps.count()
  await expect.poll(() => steps.count()).toBeGreaterThan(before)
  await page.keyboard.press('Escape')

  await row.hover()
  await row.getByRole('button', { name: 'Stop this run' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: /Stop/ }).click()
  await row.getByText('Cancelled by Mira Halvorsen').waitFor()
  await row.hover()
  await row.getByRole('button', { name: 'Start this run again' }).click()
  await page.getByRole('button', { name: /^Fern is/ }).waitFor()
  const runs = await callServer<AgentTask[]>(server, `GET /api/issues/${issue.id}/task-runs`)
  expect(runs.map(({ attempt = 1 }) => attempt)).toEqual([2, 1])
})
