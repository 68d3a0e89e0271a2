import { describe } from 'vitest'
import { callServer } from '../support/call-server.ts'
import {
  button,
  choose,
  confirm,
  dialog,
  gone,
  key,
  main,
  page,
  press,
  says,
  server,
  shown,
  startAt,
  step,
  turn,
  type,
  write,
} from '../support/steps.ts'

describe('notifications', () => {
  startAt('settings?tab=notifications')
  step('turns some off', 'PATCH /api/notification-preferences', () => turn('Reactions'))
})

describe('access tokens', () => {
  startAt('settings?tab=tokens')
  step('creates one', 'POST /api/tokens', async () => {
    await write('What the token is for', 'Builds')
    await press('Create token')
    await dialog().getByRole('checkbox').click()
    await press('Done')
    await shown(button('Revoke Builds'))
  })
  step('revokes it', 'DELETE /api/tokens/:id', async () => {
    await press('Revoke Builds')
    await confirm(/^Revoke/)
    await gone(button('Revoke Builds'))
  })
})

describe('the account', () => {
  startAt('settings?tab=profile')
  step('changes the name', 'PATCH /api/me', async () => {
    await write('Name', 'Dr ')
    await key('Enter')
    await says('Saved')
  })
  step('sets a password', 'PUT /api/me/password', async () => {
    await write('New password', 'a long pass phrase')
    await write('Repeat the new password', 'a long pass phrase')
    await press('Set password')
    await shown(main().getByLabel('Current password'))
  })
  step('disconnects DingTalk', 'DELETE /api/me/dingtalk', async () => {
    // Nobody can connect the account without a network, so the page is told that it is connected.
    const user = { ...(await callServer<object>(server, 'GET /api/me')), dingtalk_bound: true }
    await page.route('**/api/me', (route) => route.fulfill({ json: user }))
    await page.reload()
    await press('Disconnect')
    await gone(main().getByRole('region', { name: 'DingTalk' }))
    await page.unroute('**/api/me')
  })
})

describe('tool servers', () => {
  startAt('settings?tab=mcp')
  step('adds one', 'POST /api/workspaces/:workspaceId/mcp-servers', async () => {
    await press('Add server')
    await type('clock')
    await write('Command', 'clock-server')
    await press('Add server', dialog())
    await shown(main().getByText('clock', { exact: true }))
  })
  step('renames it', 'PUT /api/workspaces/:workspaceId/mcp-servers/:serverId', async () => {
    await press('Rename the server clock')
    await key('End')
    await type('-two')
    await key('Enter')
    await shown(main().getByText('clock-two', { exact: true }))
  })
  step('deletes it', 'DELETE /api/workspaces/:workspaceId/mcp-servers/:serverId', async () => {
    await press(/^Delete the server clock/)
    await press('Delete server')
    await gone(main().getByText('clock-two'))
  })
})

describe('members', () => {
  startAt('settings?tab=members')
  const openList = (name: RegExp) => main().getByRole('tab', { name }).click()
  step('invites one', 'POST /api/workspaces/:workspaceId/members', async () => {
    await openList(/^Invitations/)
    await press('Invite')
    await type('new@larkfield.example')
    await press('Send invitation')
    await shown(main().getByText('new@larkfield.example'))
  })
  step('withdraws the invitation', 'DELETE /api/workspaces/:workspaceId/invitations/:id', async () => {
    await press('Withdraw the invitation for new@larkfield.example')
    await press('Withdraw')
    await gone(main().getByText('new@larkfield.example'))
  })
  step('creates a link that lets people join', 'POST /api/workspaces/:workspaceId/share-links', async () => {
    await openList(/^Share links/)
    await press('Create link')
    await press('Create link', dialog())
    await shown(main().getByRole('tab', { name: 'Share links 3' }))
  })
  step('revokes it', 'DELETE /api/workspaces/:workspaceId/share-links/:id', async () => {
    await press('Revoke link')
    await shown(main().getByRole('tab', { name: 'Share links 2' }))
  })
  step('takes a project from a guest', 'PUT /api/workspaces/:workspaceId/members/:memberId/projects', async () => {
    await openList(/^Guests/)
    await press('More actions for Lena Vogt')
    await choose(/^Choose projects/)
    await press('Remove Offline first')
    await press('Save projects')
    await shown(main().getByText('Mobile 5.0', { exact: true }))
  })
  step('sets a member’s password', 'PUT /api/workspaces/:workspaceId/members/:memberId/password', async () => {
    await openList(/^Members/)
    await press('More actions for Samuel Okafor')
    await choose(/^Set new password/)
    await write('New password', 'a long pass phrase')
    await write('Repeat the new password', 'a long pass phrase')
    await press('Set password')
    await gone(dialog())
  })
  step('makes a member an admin', 'PATCH /api/workspaces/:workspaceId/members/:memberId', async () => {
    await press('More actions for Samuel Okafor')
    await choose('Admin')
    await shown(main().getByRole('listitem').filter({ hasText: 'Samuel Okafor' }).getByText('Admin', { exact: true }))
  })
  step('removes a member', 'DELETE /api/workspaces/:workspaceId/members/:memberId', async () => {
    await press('More actions for Ingrid Solberg')
    await choose(/^Remove from workspace/)
    await press('Remove')
    await gone(main().getByText('Ingrid Solberg'))
  })
})
