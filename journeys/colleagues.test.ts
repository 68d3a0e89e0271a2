import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { Skill } from '@quorvel/core/api/endpoints/skills.ts'
import type { IssueWorkflow } from '@quorvel/core/api/endpoints/workflows.ts'
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { callServer } from './support/call-server.ts'
import { goTo } from './support/navigation.ts'
import { startServer } from './support/server.ts'

it('keeps what two people have changed at the same time in a property, a workflow and a skill', async () => {
  const server = await startServer()
  const [application, other] = await Promise.all([startApplication({ server }), startApplication({ server })])
  const [mine, theirs] = await Promise.all([application.window(), other.window()])
  const both = (work: (page: Page) => Promise<void>) => Promise.all([mine, theirs].map(work))
  const typeInto = async (page: Page, name: string, text: string) => {
    await page.getByRole('textbox', { name, exact: true }).click()
    await page.keyboard.press('Control+A')
    await page.keyboard.type(text, { delay: 20 })
  }
  const save = (page: Page) => page.getByRole('button', { name: 'Save', exact: true }).click()

  await both(async (page) => {
    await goTo(page, '/larkfield/settings?tab=properties')
    await page.getByRole('button', { name: 'More actions for Effort' }).click()
    await page.getByRole('menuitem', { name: 'Edit' }).click()
  })
  await typeInto(mine, 'Description', 'Without waiting')
  await theirs.getByRole('button', { name: 'Add option' }).click()
  await theirs.keyboard.type('Months', { delay: 20 })
  await save(theirs)
  const options = mine.getByRole('dialog').getByRole('textbox', { name: 'Name of the option' })
  await expect.poll(() => options.last().inputValue()).toBe('Months')
  await save(mine)
  const effort = async () => {
    const { properties } = await callServer<{ properties: Property[] }>(server, 'GET /api/properties')
    const { description, config } = properties.find(({ name }) => name === 'Effort')!
    return { description, options: config.options.map(({ name }) => name) }
  }
  await expect.poll(effort).toEqual({ description: 'Without waiting', options: ['Hours', 'Days', 'Weeks', 'Months'] })

  const steps = ['todo', 'in_progress', 'done', 'cancelled'].map((status_key) => ({ status_key }))
  const { id } = await callServer<IssueWorkflow>(server, 'POST /api/issue-workflows', { name: 'Hotfix', steps })
  await both(async (page) => {
    await goTo(page, `/larkfield/settings?tab=workflows&workflow=${id}`)
    await page.getByRole('textbox', { name: 'Description' }).waitFor()
  })
  await typeInto(mine, 'Description', 'For emergencies')
  await theirs.getByRole('switch', { name: 'Include Blocked' }).click()
  await save(theirs)
  await mine.getByRole('switch', { name: 'Include Blocked', checked: true }).waitFor()
  await save(mine)
  const hotfix = async () => {
    const { workflows } = await callServer<{ workflows: IssueWorkflow[] }>(server, 'GET /api/issue-workflows')
    const workflow = workflows.find((one) => one.id === id)!
    return { description: workflow.description, keys: workflow.steps.map(({ status_key }) => status_key) }
  }
  await expect
    .poll(hotfix)
    .toEqual({ description: 'For emergencies', keys: ['todo', 'in_progress', 'blocked', 'done', 'cancelled'] })

  const skills = await callServer<Skill[]>(server, 'GET /api/skills')
  const path = `/skills/${skills.find(({ name }) => name === 'release-notes')!.id}`
  await both((page) => goTo(page, `/larkfield${path}`))
  await typeInto(mine, 'Name', 'notes')
  await mine.getByText('Not saved: Name').waitFor()
  // The draft must also survive a restart, while the colleague goes on.
  await application.quit()
  await theirs.getByRole('button', { name: /^Write release notes for customers/ }).click()
  await typeInto(theirs, 'Description', 'Ask Jonas first.')
  await theirs.keyboard.press('Escape')
  await save(theirs)
  await theirs.getByText(/^Saved as version/).waitFor()
  const again = await (await application.startAgain()).window()
  await again.getByText('Ask Jonas first.').first().waitFor()
  await again.getByText('Not saved: Name').waitFor()
  await save(again)
  await expect
    .poll(() => callServer<Skill>(server, `GET /api${path}`))
    .toMatchObject({ name: 'notes', description: 'Ask Jonas first.' })
})
