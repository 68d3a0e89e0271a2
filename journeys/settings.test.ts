/*
 * Drives the settings pages through the window and checks the outcome twice where it matters: in
 * what the page shows and in what the server answers. Each test starts its own server and
 * application, and `openSettings` then brings the window to one page. From there the steps go by
 * role and visible name, while `callServer` reads stored state or plays another client. Waits for
 * a message or a heading stand between an action and the check that depends on it, so their order
 * has to be kept.
 */
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { startApplication } from './support/application.ts'
import { accountButton, openIssueWindow } from './support/navigation.ts'
import { callServer } from './support/call-server.ts'
import { startServer } from './support/server.ts'
import { until } from './support/until.ts'

const pages = (page: Page) => page.getByRole('navigation', { name: 'Settings pages' })

/**
 * The account button has to show before the shortcut is pressed, because a key pressed while the
 * window is still loading can get lost. `name` must be both the exact text of the link and part of
 * the level 2 heading; the wait for that heading means callers can use the page's fields at once.
 */
async function openSettings(page: Page, name: string): Promise<void> {
  await accountButton(page).waitFor()
  await page.keyboard.press('Control+,')
  await pages(page).getByRole('link', { name, exact: true }).click()
  await page.getByRole('heading', { level: 2, name }).waitFor()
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
  // The marked state has to be seen first, as above: a count of 0 would also be true before the
  // jump. This counts the attribute with any value, so it must be removed, not just set to false.
  await expect.poll(() => page.locator('[data-flash]').count()).toBe(0)
})

it('saves what was typed right before another window tab is shown, and follows a new prefix and a new address', async () => {
  const server = await startServer()
  const application = await startApplication({ server })
  const page = await application.window()
  await openSettings(page, 'Workspace')
  const issue = await openIssueWindow(application, page, 'LRK-482')
  await issue.getByText('LRK-482').first().waitFor()

  await page.getByRole('textbox', { name: 'Context for agents' }).fill('We build software for field teams.')
  // Leaves the tab straight after typing, with no wait for a save, so the text must reach the
  // server although its page is no longer in front.
  await page.keyboard.press('Control+1')
  // Asks the server anew on each call. The workspace is found by excluding the other one's slug,
  // since its own slug changes to `field-work` later in this test.
  const workspace = async () => {
    const workspaces = await callServer<{ slug: string; context?: string }[]>(server, 'GET /api/workspaces')
    return workspaces.find(({ slug }) => slug !== 'rowing-club')
  }
  await until('the context on the server', async () => (await workspace())?.context?.startsWith('We build'))

  await openSettings(page, 'Workspace')
  await page.getByRole('textbox', { name: 'Issue prefix' }).click()
  // Puts the cursor at the end so that the letters are appended: `LRK` plus the typed `ab` has to
  // show up as `LRKAB`, in capitals. The delay sends the letters as separate keystrokes.
  await page.keyboard.press('End')
  await page.keyboard.type('ab', { delay: 50 })
  await page.keyboard.press('Control+1')
  // The issue window was opened before the change and is not reloaded here, so it has to pick up
  // the new prefix by itself.
  await issue.getByText('LRKAB-482').first().waitFor()

  await openSettings(page, 'Workspace')
  await page.getByRole('textbox', { name: 'Workspace address' }).fill('field-work')
  await page.keyboard.press('Enter')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Change address' }).click()
  await until('the new address', async () => (await workspace())?.slug === 'field-work')
  await page.getByRole('heading', { level: 2, name: 'Workspace' }).waitFor()
  const names = await page.locator('[data-qv=tab]').allTextContents()
  expect(names.join()).toContain('Settings')
  await issue.getByText('LRKAB-482').first().waitFor()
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
  // Used before and after the revocation with the same address and token, so a different outcome
  // can only come from what happened in between. A refused request rejects, which makes the bare
  // call below a check too.
  const useToken = () => callServer({ url: server.url, token }, 'GET /api/me')
  await useToken()
  await dialog.getByRole('checkbox').click()
  await dialog.getByRole('button', { name: 'Done' }).click()

  await page.getByRole('button', { name: 'Revoke Deploy' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Revoke token' }).click()
  // Without this wait the next request could overtake the revocation and still succeed.
  await page.getByText('Token revoked').waitFor()
  await expect(useToken()).rejects.toThrow('401')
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
  // A guest without a project can't be invited: the button stays disabled until a project is added
  // below.
  expect(await send.isDisabled()).toBe(true)
  await dialog.getByRole('button', { name: 'Add project' }).click()
  await page.getByRole('option').first().click()
  await send.click()
  await page.getByText('Invitation sent').waitFor()

  // The invited person answers on another machine.
  const email = 'ines@harbour.example'
  // The token is empty because the invited person has no session yet. `step` completes the path,
  // so `password` posts to `/api/auth/password`, and `values` is merged into the body beside the
  // email address.
  const signIn = (step: string, values: object = {}) =>
    callServer<{ token: string }>({ url: server.url, token: '' }, `POST /api/auth/${step}`, { email, ...values })
  await signIn('send-code')
  const { token } = await signIn('verify-code', { code: await server.codeMailedTo(email) })
  const guest = { url: server.url, token }
  const [invitation] = await callServer<{ id: string }[]>(guest, 'GET /api/invitations')
  await callServer(guest, `POST /api/invitations/${invitation?.id}/accept`)

  // A locator is looked up again at each use, so this one still works for the second click, after
  // the role has changed.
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
  // Signing in with the new password shows that the server took it, beyond the message in the
  // window; a refusal would reject and fail the test.
  await signIn('password', { password: 'harbour lights' })
})
