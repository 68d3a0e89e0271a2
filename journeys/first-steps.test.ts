import { join } from 'node:path'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { places } from '../scripts/places.mjs'
import { startApplication } from './support/application.ts'
import { installApplication } from './support/installed.ts'
import { startServer } from './support/server.ts'

/** Moves the focus there, as somebody without a mouse would. */
async function tabTo(page: Page, name: string | RegExp) {
  const [button, radio, checkbox] = (['button', 'radio', 'checkbox'] as const).map((role) =>
    page.getByRole(role, { name, exact: true }),
  )
  const target = button!.or(radio!).or(checkbox!).first()
  await target.waitFor()
  const isThere = () => target.evaluate((element) => element === document.activeElement)
  for (let presses = 0; !(await isThere()); presses += 1) {
    expect(presses, `${name} can be reached by keyboard`).toBeLessThan(60)
    await page.keyboard.press('Tab')
  }
}
async function press(page: Page, name: string | RegExp) {
  await tabTo(page, name)
  await page.keyboard.press('Enter')
}

test('the first steps lead by keyboard to a workspace in which the assistant has written already', async () => {
  const home = join(process.env['QUORVEL_STATE'] ?? places.data, 'home-of-first-steps')
  const main = await installApplication(home, '1.2.0')
  const server = await startServer({ variant: 'empty' })
  const application = await startApplication({ server, home, main, daemon: true })
  const page = await application.window()

  await press(page, 'Get started')
  await press(page, 'Other')
  await page.keyboard.type('Gardener')
  await press(page, 'Just look around')
  await press(page, 'Continue')
  await press(page, 'Random')
  const name = await page.getByRole('textbox', { name: 'Name' }).inputValue()
  await press(page, `Create ${name}`)

  await page.getByRole('heading', { name: 'Where should Orsa work?' }).waitFor({ timeout: 60_000 })
  await press(page, 'Workspace')
  await press(page, new RegExp(`^${name}`))
  await press(page, `Open ${name}`)
  await press(page, 'Start with Orsa')
  await page.getByText('Getting started').first().waitFor()

  await application.quit()
  const again = await (await application.startAgain()).window()
  await again.getByRole('button', { name: 'Account' }).waitFor()
  expect(await again.getByRole('button', { name: 'Get started' }).count()).toBe(0)
  const headers = { authorization: `Bearer ${server.token}` }
  expect(await (await fetch(`${server.url}/api/workspaces`, { headers })).json()).toMatchObject([{ name }])
}, 300_000)
