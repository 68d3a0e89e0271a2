import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import type { DesktopAPI } from '@quorvel/core/desktop/bridge.ts'
import { startApplication } from './support/application.ts'
import { startServer, type Server } from './support/server.ts'
import { until } from './support/until.ts'

// The preload bridge. It exists only in the page, where the callbacks of evaluate() run.
declare const desktopAPI: DesktopAPI

const pages = (page: Page) => page.getByRole('navigation', { name: 'Settings pages' })

async function openSettings(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Account' }).first().waitFor()
  await page.keyboard.press('Control+,')
  await pages(page).getByRole('link', { name, exact: true }).click()
  await page.getByRole('heading', { level: 2, name }).waitFor()
}

/** Sends a request with an access token, like an external program. */
async function ask(server: Server, path: string, token: string, init: RequestInit = {}) {
  const headers = { authorization: `Bearer ${token}`, 'content-type': 'application/json' }
  const response = await fetch(`${server.url}${path}`, { ...init, headers })
  return { status: response.status, body: (await response.json().catch(() => null)) as unknown }
}

it('finds a setting by a word, and brings the person to it', async () => {
  const application = await startApplication({ server: await startServer() })
  const page = await application.window()
  await openSettings(page, 'Account')
  await page.getByRole('button', { name: 'Search settings' }).click()
  await page.keyboard.type('zone')
  await page.getByRole('option', { name: /Time zone/ }).waitFor()
  await page.keyboard.press('Enter')
  await page.locator('[data-settings-anchor=timezone][data-flash=true]').waitFor()
  await expect.poll(() => page.locator('[data-flash]').count()).toBe(0)
})

it('saves what was typed right before another window tab is shown, and follows a new prefix and a new address', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await openSettings(page, 'Workspace')
  const issue = await application.nextWindow(() =>
    page.evaluate(() => desktopAPI.openIssueWindow({ path: '/larkfield/issues/LRK-482', title: 'LRK-482' })),
  )
  await issue.getByText('LRK-482').first().waitFor()

  await page.getByRole('textbox', { name: 'Context for agents' }).fill('We build software for field teams.')
  await page.keyboard.press('Control+1')
  const workspace = async () => {
    const { body } = await ask(server, '/api/workspaces', server.token)
    return (body as { slug: string; context?: string }[]).find(({ slug }) => slug !== 'rowing-club')
  }
  await until('the context on the server', async () => (await workspace())?.context?.startsWith('We build'))

  await openSettings(page, 'Workspace')
  await page.getByRole('textbox', { name: 'Issue prefix' }).fill('FLD')
  await page.keyboard.press('Enter')
  await issue.getByText('FLD-482').first().waitFor()

  await page.getByRole('textbox', { name: 'Workspace address' }).fill('field-work')
  await page.keyboard.press('Enter')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Change address' }).click()
  await until('the new address', async () => (await workspace())?.slug === 'field-work')
  await page.getByRole('heading', { level: 2, name: 'Workspace' }).waitFor()
  const names = await page.locator('[data-qv=tab]').allTextContents()
  expect(names.join()).toContain('Settings')
  await issue.getByText('FLD-482').first().waitFor()
})

it('creates an access token that works until it is revoked', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await openSettings(page, 'Access tokens')
  await page.getByRole('textbox', { name: 'What the token is for' }).fill('Deploy')
  await page.getByRole('button', { name: 'Create token' }).click()
  const dialog = page.getByRole('dialog')
  const token = (await dialog.locator('code').first().textContent()) ?? ''
  expect((await ask(server, '/api/me', token)).status).toBe(200)
  await dialog.getByRole('checkbox').click()
  await dialog.getByRole('button', { name: 'Done' }).click()

  await page.getByRole('button', { name: 'Revoke Deploy' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Revoke token' }).click()
  await page.getByText('Token revoked').waitFor()
  expect((await ask(server, '/api/me', token)).status).toBe(401)
})

it('invites a guest, makes them a member and sets their password', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await openSettings(page, 'Members')
  await page.getByRole('button', { name: 'Invite' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('textbox', { name: 'Email address' }).fill('ines@harbour.example')
  await dialog.getByRole('combobox', { name: 'Role' }).click()
  await page.getByRole('option', { name: 'Guest' }).click()
  const send = dialog.getByRole('button', { name: 'Send invitation' })
  expect(await send.isDisabled()).toBe(true)
  await dialog.getByRole('button', { name: 'Add project' }).click()
  await page.getByRole('menuitem').first().click()
  await send.click()
  await page.getByText('Invitation sent').waitFor()

  // The invited person answers on another machine.
  const email = 'ines@harbour.example'
  await ask(server, '/api/auth/send-code', '', { method: 'POST', body: JSON.stringify({ email }) })
  const code = await until(
    'the mailed code',
    () => /ines@harbour\.example: your sign-in code is (\d{6})/.exec(server.log())?.[1],
  )
  const signIn = (path: string, body: object) =>
    ask(server, path, '', { method: 'POST', body: JSON.stringify({ email, ...body }) })
  const { token } = (await signIn('/api/auth/verify-code', { code })).body as { token: string }
  const [invitation] = (await ask(server, '/api/invitations', token)).body as { id: string }[]
  await ask(server, `/api/invitations/${invitation?.id}/accept`, token, { method: 'POST' })

  const actions = page.getByRole('button', { name: 'More actions for ines' })
  await actions.click()
  await page.getByRole('menuitem', { name: 'Make a member' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Make a member' }).click()
  await page.getByText('Role changed').waitFor()
  await actions.click()
  await page.getByRole('menuitem', { name: 'Set new password' }).click()
  await page.getByRole('textbox', { name: 'New password', exact: true }).fill('harbour lights')
  await page.getByRole('textbox', { name: 'Repeat the new password' }).fill('harbour lights')
  await page.getByRole('button', { name: 'Set password' }).click()
  await page.getByText('New password set').waitFor()
  expect((await signIn('/api/auth/password', { password: 'harbour lights' })).status).toBe(200)
})
