import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import type { Locator, Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { installApplication } from './support/installed.ts'
import { goTo } from './support/navigation.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

async function showProjects(page: Page) {
  await goTo(page, '/larkfield/projects')
  await page.getByRole('main').getByRole('button', { name: 'New project' }).waitFor()
}
const column = (page: Page, name: string) => page.getByRole('region', { name, exact: true })

async function drag(page: Page, card: Locator, to: Locator) {
  const [from, target] = [(await card.boundingBox())!, (await to.boundingBox())!]
  await page.mouse.move(from.x + 60, from.y + 14)
  await page.mouse.down()
  await page.mouse.move(from.x + 80, from.y + 20, { steps: 3 })
  await page.mouse.move(target.x + target.width / 2, target.y + 120, { steps: 10 })
  await page.mouse.up()
}

it('creates a private project with its code, workflow and folder, and shows it to everybody later', async () => {
  const page = await (await startApplication({ server: await startServer() })).window()
  await showProjects(page)
  await page.getByRole('main').getByRole('button', { name: 'New project' }).click()
  const dialog = page.getByRole('dialog')
  const create = dialog.getByRole('button', { name: 'Create project' })
  await dialog.getByRole('textbox', { name: 'Project name' }).fill('Winter tyres')

  await dialog.getByRole('button', { name: 'Add repository' }).click()
  await page.getByLabel(/^Search or paste/).fill('https://github.com/acme/site/tree/release/5')
  await page.getByRole('button', { name: 'Add acme/site' }).click()
  await dialog.getByRole('button', { name: 'Branch of acme/site' }).click()
  const branch = page.getByRole('textbox', { name: 'Branch' })
  await branch.fill('0123456789abcdef0123456789abcdef01234567')
  await branch.press('Escape')
  expect(await create.isDisabled()).toBe(true)
  await dialog.getByRole('button', { name: 'Branch of acme/site' }).click()
  await branch.fill('release/6')
  await branch.press('Enter')

  await dialog.getByRole('button', { name: 'Default' }).click()
  await page.getByRole('menuitem', { name: 'App release' }).click()
  await dialog.getByRole('button', { name: 'No folder' }).click()
  await page.getByRole('menuitem', { name: 'On the road' }).click()
  await dialog.getByRole('button', { name: /^Access/ }).click()
  await page.getByRole('radio', { name: 'Private' }).click()
  await page.keyboard.press('Escape')
  await create.click()

  const main = page.getByRole('main')
  await main.getByRole('link', { name: 'acme/site' }).waitFor()
  await main.getByText('release/6').waitFor()
  await main.getByRole('button', { name: 'App release' }).waitFor()
  const access = main.getByRole('button', { name: /^Access/ })
  await expect.poll(() => access.textContent()).toBe('Private')

  await access.click()
  await page.getByRole('radio', { name: 'Whole workspace' }).click()
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Confirm' }).click()
  await until('the project to be open', async () => (await access.textContent()) === 'Whole workspace')
})

it('moves projects on a board, by status and by folder, while somebody else looks at it', async () => {
  const server = await startServer()
  const open = async () => (await startApplication({ server })).window()
  const [mine, theirs] = await Promise.all([open(), open()])
  const card = (page: Page) => page.locator('[data-qv=board-card]', { hasText: 'Billing' })
  for (const page of [mine, theirs]) {
    await showProjects(page)
    await page.getByRole('button', { name: 'Display' }).click()
    await page.getByRole('button', { name: 'Board' }).click()
    await page.keyboard.press('Escape')
    await card(page).waitFor()
  }
  const isIn = (page: Page, name: string) => async () =>
    (await column(page, name)
      .filter({ has: card(page) })
      .count()) === 1
  expect(await isIn(mine, 'Planned')()).toBe(false)
  await drag(mine, card(mine), column(mine, 'Planned'))
  await until('the card to be planned', isIn(mine, 'Planned'))
  await until('the other window to follow', isIn(theirs, 'Planned'))

  for (const page of [mine, theirs]) {
    await page.getByRole('button', { name: 'Display' }).click()
    await page.getByRole('button', { name: /^Group by/ }).click()
    await page.getByRole('menuitemradio', { name: 'Folder' }).click()
    await page.keyboard.press('Escape')
  }
  await drag(mine, card(mine), column(mine, 'On the road'))
  await until('the card to be in the folder', isIn(mine, 'On the road'))
  await until('the other window to follow', isIn(theirs, 'On the road'))
})

it('lets the agents of this machine work in a folder, or in a copy of it', async () => {
  const installed = await installApplication('1.2.0')
  const folder = join(installed.home, 'code/dispatch')
  execFileSync('git', ['init', '--quiet', folder])
  const application = await startApplication({ ...installed, server: await startServer(), daemon: true })
  const page = await application.window()
  const content = page.getByRole('main')
  await showProjects(page)
  await content.getByText('Dispatch', { exact: true }).click()
  await application.shell.answerPicker([folder])
  await content.getByRole('button', { name: 'Add', exact: true }).click()
  await page.getByRole('menuitem', { name: /^Folder on this machine/ }).click() // available once the daemon is running
  await page.getByRole('radio', { name: 'Work in this folder' }).click()
  await page.getByRole('button', { name: 'Add folder' }).click()
  await content.getByText('this machine').waitFor()
  await content.getByRole('button', { name: 'In this folder' }).click()
  await page.getByRole('radio', { name: 'Work in a separate copy' }).click()
  await content.getByRole('button', { name: 'In a separate copy' }).waitFor()
  await content.getByRole('button', { name: 'More actions for dispatch' }).click()
  await page.getByRole('menuitem', { name: 'Remove from project' }).click()
  await expect.poll(() => content.getByText('this machine').count()).toBe(0)
})
