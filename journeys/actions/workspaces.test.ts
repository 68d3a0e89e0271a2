/*
 * Follows a person through belonging to workspaces: the prompt for a star, invitations, leaving,
 * then signing in as a plain member and as an owner, deleting a workspace and creating a new one.
 * The last two groups have no start page of their own, so they take over the page and the session
 * as the steps before left them. Order matters most at the end, because deleting the workspace
 * removes what the earlier steps work on.
 */
import { describe } from 'vitest'
import { accountButton } from '../support/navigation.ts'
import { callServer } from '../support/call-server.ts'
import {
  button,
  choose,
  confirm,
  dialog,
  gone,
  key,
  main,
  open,
  page,
  pick,
  press,
  says,
  server,
  shown,
  startAt,
  step,
  type,
  write,
} from '../support/steps.ts'

describe('the question for a star', () => {
  startAt('issues/LRK-476')
  // Shared by both steps: the first waits for this text to appear, the second for it to go after
  // the star was given.
  const question = () => page.getByText('Pico has finished')
  step('appears once an agent’s issue is done', 'POST /api/me/star-prompt/showings', async () => {
    await press('In review', main().getByRole('group', { name: 'Status' }))
    await pick('Done')
    await shown(question())
  })
  step('gives the star', 'POST /api/me/star-prompt/star', async () => {
    await press(/^Star/)
    await gone(question())
  })
})

describe('other workspaces', () => {
  startAt('issues')
  step('pins one', 'PUT /api/workspaces/:workspaceId/pin', async () => {
    await press('Switch workspace')
    await press('Pin workspace', page.getByRole('menuitem', { name: /^Rowing Club/ }))
    await shown(button('Unpin workspace'))
  })
  step('declines an invitation', 'POST /api/invitations/:id/decline', async () => {
    // The menu opened for pinning is still open here, so the step begins inside it. The joining
    // step has to open the menu first.
    await choose(/^Invitations/)
    const invitation = page.getByRole('listitem').filter({ hasText: 'Nordlys Maps' })
    await press('Decline', invitation)
    await gone(invitation)
    // An exact name keeps out longer labels that contain the word, and the last match is taken if
    // several buttons have this name.
    await page.getByRole('button', { name: 'Back', exact: true }).last().click()
  })
  step('joins one', 'POST /api/invitations/:id/accept', async () => {
    await press('Switch workspace')
    await choose(/^Invitations/)
    await press('Join', page.getByRole('listitem').filter({ hasText: 'Harbour Museum' }))
    await says('You joined Harbour Museum')
  })
  step('leaves it', 'POST /api/workspaces/:workspaceId/leave', async () => {
    await page.getByRole('link', { name: 'Settings', exact: true }).click()
    await page.getByRole('link', { name: 'Workspace', exact: true }).click()
    await press('Leave workspace', main())
    await confirm('Leave workspace')
    // The page's path is read from an attribute of the root element. The selector matches once
    // that path no longer begins with the workspace that was left, whichever page comes next.
    await shown(page.locator('html:not([data-page^="/harbour-museum/"])'))
  })
})

/**
 * Ends with a click into the email field, so that a caller can type at once without looking for
 * it. A caller that wants a different form, such as the one with a password, switches afterwards.
 */
const signOut = async () => {
  await accountButton(page).click()
  await choose('Sign out')
  await page.getByLabel('Work email').click()
}
describe('a plain member', () => {
  step('reads the news', 'POST /api/me/whats-new', async () => {
    await signOut()
    await type('samuel@larkfield.example')
    await key('Enter')
    // Waits for the code field before asking the server for the mailed code. The request for a
    // code has been handled by then, and the typing that follows has a field to go to.
    await shown(page.getByRole('textbox', { name: 'Sign-in code' }))
    await type(await server.codeMailedTo('samuel@larkfield.example'))
    // No key follows the code: the next press is already on the screen behind the sign-in.
    await press('Skip')
    await press('Help')
    await choose(/^What’s new/)
    await press('Close what’s new')
  })
  step(
    'chooses what leaves the inbox by itself',
    'POST /api/notification-preferences/auto-archive-prompt',
    async () => {
      await page.getByRole('region', { name: 'Inbox' }).getByRole('listitem').first().click()
      await press('Save', dialog())
      await gone(dialog())
    },
  )
  step('asks an admin for an app', 'POST /api/apps/team/:toolkitSlug/requests', async () => {
    await open('apps?tab=accounts')
    await press('Ask an admin')
    await shown(main().getByText('Admins have been told'))
  })
})

describe('an owner', () => {
  step('signs in with a password', 'POST /api/auth/password', async () => {
    // The password must be set before signing out, since the form below enters the same phrase. It
    // is set by a direct call because the step is about signing in and not about the settings
    // page.
    await callServer(server, 'PUT /api/me/password', { new_password: 'a long pass phrase' })
    await signOut()
    await press('Use a password')
    await write('Work email', 'mira@larkfield.example')
    await write('Password', 'a long pass phrase')
    await key('Enter')
    await accountButton(page).waitFor()
  })
  step('deletes the workspace', 'DELETE /api/workspaces/:workspaceId', async () => {
    await open('settings?tab=workspace')
    await press('Delete workspace', main())
    // The workspace's name is typed into the dialog as confirmation, before the button in that
    // dialog is pressed. The button on the page has the same label, which is why both presses say
    // where to look.
    await type('Larkfield')
    await press('Delete workspace', dialog())
    await shown(page.locator('html:not([data-page^="/larkfield/"])'))
  })
  step('creates another', 'POST /api/workspaces', async () => {
    await press('Switch workspace')
    await choose('Create workspace')
    await shown(page.getByRole('heading', { name: 'Create your workspace' }))
    await type('Night crew')
    // The label of the button contains the name just typed, so finding it also shows that the form
    // took the name over.
    await press('Create Night crew')
    await shown(page.getByRole('heading', { name: 'Meet your assistant' }))
  })
  step('goes on without an assistant', 'POST /api/me/onboarding', async () => {
    await press('Skip for now')
    // The new workspace's path is derived from its name: "Night crew" becomes "night-crew".
    // Reaching an issue page under it shows that onboarding is over.
    await shown(page.locator('html[data-page^="/night-crew/issues/"]'))
  })
})
