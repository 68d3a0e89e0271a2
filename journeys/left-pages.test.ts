import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { beforeAll, expect, it } from 'vitest'
import { places } from '../scripts/places.mjs'
import { startApplication } from './support/application.ts'
import { callServer } from './support/call-server.ts'
import { goTo } from './support/navigation.ts'
import { type Server, startServer } from './support/server.ts'
import { until } from './support/until.ts'

let server: Server
let page: Page
beforeAll(async () => {
  server = await startServer()
  page = await (await startApplication({ server })).window()
})

/** Holds back the requests of one kind. Resolves to a function that lets them through. */
async function hold(method: string, path: string): Promise<() => Promise<void>> {
  const held: (() => void)[] = []
  let isOver = false
  await page.route(`**/api/${path}`, async (route) => {
    if (route.request().method() === method && !isOver) await new Promise<void>((release) => held.push(release))
    await route.continue()
  })
  return async () => {
    await until('the request', () => held.length > 0)
    isOver = true
    for (const release of held) release()
  }
}

const tab = (name: string | RegExp) => page.getByRole('tab', { name })

/** Opens a page beside the first tab, and goes back to that tab while the page's request is running. */
async function leaveDuring(address: string, request: [method: string, path: string], start: () => Promise<void>) {
  await goTo(page, address, 'foreground-tab')
  const answer = await hold(...request)
  await start()
  await page.keyboard.press('Control+1')
  await until('the first tab', async () => (await tab('Issues').getAttribute('aria-selected')) === 'true')
  await answer()
}

it.each([
  { what: 'autopilots', list: 'Autopilots' },
  { what: 'skills', list: 'Skills' },
  { what: 'projects', list: 'Projects' },
])('deletes one of the $what on a slow server, and leaves the other tab alone', async ({ what, list }) => {
  const answer = await callServer<Record<string, { id: string }[]> & { id: string }[]>(server, `GET /api/${what}`)
  const { id } = (Array.isArray(answer) ? answer : answer[what])[0]!
  await leaveDuring(`/larkfield/${what}/${id}`, ['DELETE', `${what}/${id}*`], async () => {
    const main = page.getByRole('main')
    await main.getByRole('button', { name: 'More actions' }).or(main.locator('h1 button')).first().click()
    await page.getByRole('menuitem', { name: /^Delete/ }).click()
    const question = page.getByRole('alertdialog').or(page.getByRole('dialog'))
    await question.getByRole('button', { name: /^Delete/ }).click()
  })
  await tab(list).waitFor()
  expect(await tab('Issues').getAttribute('aria-selected')).toBe('true')
  await tab(list).click()
  await page.keyboard.press('Control+w')
  await tab(list).waitFor({ state: 'detached' })
})

it('goes on importing skills while another tab is open', async () => {
  const folder = join(places.data, 'animals')
  for (const name of ['ants', 'bees']) {
    mkdirSync(join(folder, name), { recursive: true })
    writeFileSync(join(folder, name, 'SKILL.md'), `---\nname: ${name}\ndescription: Small\n---\n`)
  }
  await leaveDuring('/larkfield/skills', ['POST', 'skills/import**'], async () => {
    await page.getByRole('button', { name: 'New skill' }).click()
    await page.getByRole('menuitem', { name: /from this machine/ }).click()
    await page.locator('input[webkitdirectory]').setInputFiles(folder)
    await page.getByRole('button', { name: 'Import 2 skills' }).click()
  })
  const names = async () => (await callServer<{ name: string }[]>(server, 'GET /api/skills')).map(({ name }) => name)
  await expect.poll(names).toEqual(expect.arrayContaining(['ants', 'bees']))
  await tab('Skills').click()
  await page.getByText('Imported: 2. Not imported: 0.').waitFor()
  await page.getByRole('button', { name: 'Done' }).click()
  await page.keyboard.press('Control+w')
})

it('keeps an access token, which is shown only once, while another tab is open', async () => {
  await goTo(page, '/larkfield/settings?tab=tokens', 'foreground-tab')
  await page.getByRole('textbox', { name: /token/i }).click()
  await page.keyboard.type('Build')
  await page.keyboard.press('Enter')
  const dialog = page.getByRole('dialog')
  await dialog.waitFor()
  const shown = await dialog.innerText()
  await page.keyboard.press('Control+1')
  await dialog.waitFor({ state: 'hidden' })
  await tab('Settings').click()
  await dialog.waitFor()
  expect(await dialog.innerText()).toBe(shown)
  await dialog.getByRole('checkbox').click()
  await dialog.getByRole('button', { name: 'Done' }).click()
  await page.keyboard.press('Control+w')
})

it('goes on in the find bar of a tab that was left there', async () => {
  await goTo(page, '/larkfield/agents', 'foreground-tab')
  await goTo(page, '/larkfield/issues/LRK-482', 'foreground-tab')
  await page.getByText('Is this the same as the lost photos').waitFor()
  await page.keyboard.press('Control+f')
  const find = page.getByRole('search').getByRole('textbox')
  await find.waitFor()
  await page.keyboard.type('edit')
  await tab('Agents').click()
  await find.waitFor({ state: 'hidden' })
  await tab(/^LRK-482/).click()
  await find.waitFor()
  await expect.poll(() => find.inputValue()).toBe('edit')
})

it.each([
  {
    part: 'column of a workflow',
    address: 'settings?tab=workflows',
    row: 'App release',
    opens: 'In review',
    text: 'Instructions',
  },
  { part: 'file of a skill', address: 'skills', row: 'field-notes', opens: 'Edit', text: /^Text of/ },
])('shows the $part in which somebody was writing again after "Back"', async ({ address, row, opens, text }) => {
  await goTo(page, `/larkfield/${address}`, 'foreground-tab')
  const main = page.getByRole('main')
  await main.getByText(row, { exact: true }).first().click()
  await main.getByText(opens, { exact: true }).first().click()
  const field = main.getByRole('textbox', { name: text })
  await field.click()
  await page.keyboard.press('Control+End')
  await page.keyboard.type(' On a phone', { delay: 30 })
  await page.getByRole('link', { name: 'Docs', exact: true }).click()
  await field.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Back', exact: true }).click()
  await expect.poll(() => field.inputValue()).toMatch(/ On a phone$/)
  await page.keyboard.press('Control+w')
})
