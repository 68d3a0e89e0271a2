import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'

it('defines and saves a view, keeps its filters over a conflict, and leaves it when it is deleted elsewhere', async () => {
  const server = await startServer()
  const page = await (await startApplication({ server })).window()
  const saved = async () => {
    const views = await callServer<IssueView[]>(server, 'GET /api/issue-views?scope_type=all')
    return views.find(({ name }) => name === '締め切り')
  }
  const filterBy = async (field: string, value: string) => {
    await page.getByRole('button', { name: /^Filter/ }).click()
    await page.getByRole('menuitem', { name: field, exact: true }).click()
    await page.getByRole('menuitemcheckbox', { name: value }).click()
    await page.keyboard.press('Escape')
    await page.keyboard.press('Escape')
  }

  await page.getByRole('link', { name: 'All issues' }).first().click()
  await page.getByRole('heading', { name: 'All issues' }).getByRole('button').click()
  await page.getByRole('menuitem', { name: 'New view' }).click()
  await page.getByRole('textbox', { name: 'View name' }).waitFor()
  await page.keyboard.insertText('締め切り')
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: '締め切り' }).waitFor()
  await filterBy('Due date', 'This week')
  await page.getByRole('button', { name: 'Save view' }).click()
  await expect.poll(async () => (await saved())?.query).toMatchObject({ dueDateFilters: ['this_week'] })

  await filterBy('Priority', 'High')
  const { id, revision } = (await saved())!
  await callServer(server, `PATCH /api/issue-views/${id}`, {
    query: { statusFilters: ['todo'] },
    expected_revision: revision,
  })
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await page.getByText('Someone changed this view at the same time.').waitFor()
  await page.getByRole('button', { name: 'Remove filter: Priority' }).waitFor()
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await expect.poll(async () => (await saved())?.query).toMatchObject({ priorityFilters: ['high'] })

  await callServer(server, `DELETE /api/issue-views/${id}`)
  await page.getByText('This view is no longer available').waitFor()
  await page.getByRole('heading', { name: 'All issues' }).waitFor()
})
