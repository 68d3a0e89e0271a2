import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { startApplication } from './support/application.ts'
import { installApplication } from './support/installed.ts'
import { cardOf } from './support/issue-cards.ts'
import { accountButton } from './support/navigation.ts'
import { type Server, startServer } from './support/server.ts'

async function signIn(page: Page, server: Server, email: string) {
  await page.getByLabel('Email').fill(email)
  await page.keyboard.press('Enter')
  await page.getByRole('textbox', { name: 'Sign-in code' }).waitFor()
  await page.keyboard.type(await server.codeMailedTo(email))
}

/** Moves the focus to a control with Tab and activates it with the keyboard. */
async function press(page: Page, name: string | RegExp) {
  const [button, radio, checkbox] = (['button', 'radio', 'checkbox'] as const).map((role) =>
    page.getByRole(role, { name, exact: true }),
  )
  const target = button!.or(radio!).or(checkbox!).first()
  await target.waitFor()
  const hasFocus = () => target.evaluate((element) => element === document.activeElement)
  for (let presses = 0; !(await hasFocus()); presses += 1) {
    expect(presses, `${name} can be reached by keyboard`).toBeLessThan(60)
    await page.keyboard.press('Tab')
  }
  await page.keyboard.press('Enter')
}

const openSpace = (page: Page, name: string | RegExp) =>
  page.getByRole('navigation', { name: 'Spaces' }).getByRole('link', { name }).click()

test('somebody new sets up a workspace by keyboard, works a day there with an agent and a colleague, and signs out', async () => {
  const installed = await installApplication('1.2.0')
  const server = await startServer({ variant: 'empty' })
  const signedOut = { server: { url: server.url, wsUrl: server.wsUrl } }
  const application = await startApplication({ ...signedOut, ...installed, daemon: true })
  let page = await application.window()
  await signIn(page, server, 'nora@team.example')

  await press(page, 'Get started')
  await press(page, 'Other')
  await page.keyboard.type('Gardener')
  await press(page, 'Just look around')
  await press(page, 'Continue')
  await press(page, 'Random')
  const name = await page.getByRole('textbox', { name: 'Name' }).inputValue()
  await press(page, `Create ${name}`)
  // The daemon registers this machine automatically.
  await page.getByRole('heading', { name: 'Where should Orsa work?' }).waitFor()
  await press(page, 'Workspace')
  await press(page, new RegExp(`^${name}`))
  await press(page, `Open ${name}`)
  await press(page, 'Start with Orsa')
  await page.getByText('Welcome to Quorvel. I am Orsa').first().waitFor()

  let content = page.getByRole('main')
  let dialog = page.getByRole('dialog')
  await openSpace(page, 'Team')
  await page.getByRole('link', { name: 'Skills' }).click()
  await content.getByRole('button', { name: 'New skill' }).first().click()
  await page.getByRole('menuitem', { name: /^Write a skill/ }).click()
  await dialog.getByLabel('Name').fill('plain-words')
  await dialog.getByRole('button', { name: 'Create skill' }).click()
  await content.getByRole('heading', { name: 'plain-words' }).waitFor()
  await page.getByRole('link', { name: 'All agents' }).click()
  await content.getByRole('button', { name: 'New agent' }).click()
  await content.getByRole('button', { name: 'Practice runtime' }).click()
  await content.getByRole('button', { name: 'Next' }).click()
  await content.getByRole('textbox', { name: 'Name', exact: true }).fill('Scout')
  await content.getByRole('button', { name: 'Choose skills' }).click()
  await content.getByRole('button', { name: 'plain-words' }).click()
  await content.getByRole('button', { name: 'Create agent' }).click()
  await content.getByText('Scout is ready to work').waitFor()

  await openSpace(page, 'Work')
  await page.locator('[data-slot=space-panel]').getByRole('button', { name: 'New project' }).last().click()
  await dialog.getByRole('textbox', { name: 'Project name' }).fill('Spring beds')
  await dialog.getByRole('button', { name: 'Create project' }).click()
  await content.getByRole('textbox', { name: 'Project name' }).waitFor()
  await content.getByRole('button', { name: 'New issue' }).click()
  await dialog.getByRole('textbox', { name: 'Issue title' }).fill('Plan the beds practice:file')
  await dialog.getByRole('button', { name: 'Unassigned' }).click()
  await page.getByRole('option', { name: 'Scout' }).click()
  await dialog.getByRole('button', { name: 'Create issue' }).click()
  await content.getByRole('button', { name: /^Issues/ }).click()
  await cardOf(page, 'Plan the beds').click()

  const composer = page.locator('[data-qv=comment-composer]')
  await composer.getByRole('textbox').click()
  await page.keyboard.type('Leave room for beans.')
  await composer.getByRole('button', { name: 'Scout: Reads it now' }).waitFor()
  await page.keyboard.press('Control+Enter')
  await page.getByText('Scout has read this').waitFor()

  // The agent continues to work while the application is closed.
  await application.quit()
  page = await (await application.startAgain()).window()
  content = page.getByRole('main')
  dialog = page.getByRole('dialog')
  await accountButton(page).waitFor()
  expect(await page.getByRole('button', { name: 'Get started' }).count()).toBe(0)

  await openSpace(page, 'Auto')
  await content.getByRole('button', { name: 'New autopilot' }).first().click()
  await dialog.getByLabel('Name').fill('Water the beds')
  await dialog.getByRole('textbox', { name: 'Prompt' }).fill('Say which beds are dry.')
  await dialog.getByRole('button', { name: /Choose an agent or squad/ }).click()
  await page.getByRole('option', { name: 'Scout' }).click()
  await dialog.getByRole('button', { name: 'Create autopilot' }).click()
  await content.getByRole('row', { name: /^Water the beds/ }).waitFor()

  await openSpace(page, 'Team')
  await page.getByRole('button', { name: 'Invite member' }).click()
  await dialog.getByRole('textbox', { name: 'Email address' }).fill('otto@team.example')
  await dialog.getByRole('button', { name: 'Send invitation' }).click()
  await page.getByText('Invitation sent').waitFor()
  const colleague = await (await startApplication(signedOut)).window()
  await signIn(colleague, server, 'otto@team.example')
  await colleague.getByRole('button', { name: 'Join' }).click()
  await colleague.getByRole('main').getByText('Plan the beds').first().waitFor()

  await page.keyboard.press('Control+k')
  await page.getByRole('combobox').fill('beans')
  await page.getByRole('option', { name: /Plan the beds/ }).waitFor()
  await page.keyboard.press('Enter')
  await content.getByText('Leave room for beans.').first().waitFor()

  await openSpace(page, /^Chat/)
  await page.locator('[data-qv=chat-composer]').getByRole('textbox').click()
  await page.keyboard.type('What is planned for the beds?')
  await page.keyboard.press('Control+Enter')
  await content.getByText('I am a practice agent').waitFor()

  await openSpace(page, 'Work')
  const inbox = page.getByRole('region', { name: 'Inbox' })
  await inbox.getByRole('link', { name: /^Plan the beds.*In review/ }).click()
  await dialog.getByRole('button', { name: 'Save' }).click() // asks when to archive notifications automatically
  await content.getByRole('button', { name: 'report.md', exact: true }).first().click()
  await dialog.getByRole('cell', { name: '44 passed' }).waitFor()
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })
  await page.keyboard.press('e')
  await content.getByRole('heading', { name: 'All done' }).waitFor()
  await inbox.getByText('No notifications').waitFor()

  await openSpace(page, 'Team')
  await page.getByRole('link', { name: 'Usage' }).click()
  await content
    .getByRole('listitem')
    .filter({ hasText: /^Scout.*\$/ })
    .waitFor()

  await accountButton(page).click()
  await page.getByRole('menuitem', { name: 'Sign out' }).click()
  await page.getByRole('button', { name: 'Email me a code' }).waitFor()
})
