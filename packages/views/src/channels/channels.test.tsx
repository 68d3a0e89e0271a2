/*
 * Runs the settings tab, the connect dialog, the list of groups and the agent's section in a
 * browser against faked API methods. `platform` builds the answer to a listing, and `connectFern`
 * opens the dialog for one agent and picks a platform. The tests then act mostly through roles and
 * labels. Several fakes answer differently from call to call, to play a refusal, an expired code
 * or a deletion. Some tests also check what is left after the dialog closes, such as credentials
 * in a cache or a login that is still open.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { ApiClient } from '@quorvel/core/api/client.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { crew, show } from '../issues/pickers/pickers.test-support.tsx'
import { NavigationProvider } from '../navigation/navigation-context.tsx'
import { stillNavigation } from '../testing/still-navigation.ts'
import { AgentChannelsSection } from './agent-channels-section.tsx'
import { ChannelsTab } from './channels-tab.tsx'
import { ChannelConnectDialog } from './connect/channel-connect-dialog.tsx'
import { DingTalkBotGroups } from './dingtalk-bot-groups.tsx'

const [fern] = crew.agents

/**
 * Ids follow the position, so the first installation is `bot-0`. Fields from a test are spread
 * last and override the defaults.
 */
const platform = (installations: object[] = []) => ({
  configured: true,
  install_supported: true,
  scan_install_supported: true,
  installations: installations.map((fields, at) => ({
    id: `bot-${at}`,
    workspace_id: 'acme',
    status: 'active',
    ...fields,
  })),
})
/**
 * The values are `unknown` so that a fake may return just the fields a test needs, while the
 * method names are still checked against the client.
 */
type Server = { [Name in keyof ApiClient]?: unknown }

async function connectFern(platformName: string, server: Server) {
  // A spy that changes nothing: `open` stays true, so the dialog remains rendered even after it
  // has asked to be closed.
  const onOpenChange = vi.fn()
  const screen = await show(
    <>
      <ChannelConnectDialog agents={[fern!]} fixedAgent={fern} open onOpenChange={onOpenChange} />
      <Toaster />
    </>,
    { server },
  )
  await page.getByRole('button', { name: platformName }).click()
  return { ...screen, onOpenChange }
}

it('keeps refused credentials in the form, and accepted ones nowhere', async () => {
  // Refuses the first attempt and accepts the later ones, so one form goes through both outcomes.
  const registerSlackBYO = vi
    .fn<ApiClient['registerSlackBYO']>()
    .mockRejectedValueOnce(new ApiError('This token was revoked.', 422, 'Refused'))
    .mockResolvedValue({ ...platform([{}]).installations[0] } as never)
  const { client, onOpenChange } = await connectFern('Slack', {
    listSlackInstallations: async () => platform(),
    registerSlackBYO,
  })
  const connect = page.getByRole('button', { name: 'Connect' })
  const token = page.getByLabelText('Bot token')
  // The spaces are intended. The form keeps them as typed, even after the refusal, while the
  // request goes out with the trimmed token.
  await token.fill(' xoxb-hush ')
  // One token is not enough, as Slack needs both.
  await expect.element(connect).toBeDisabled()
  await page.getByLabelText('App token').fill('xapp-hush')
  await connect.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('This token was revoked.')
  await expect.element(token).toHaveValue(' xoxb-hush ')
  await connect.click()
  // A single call also shows that the refused attempt did not ask to close the dialog.
  await expect.poll(() => onOpenChange.mock.calls).toEqual([[false]])
  expect(registerSlackBYO).toHaveBeenLastCalledWith('acme', 'fern', { bot_token: 'xoxb-hush', app_token: 'xapp-hush' })
  // TanStack Query keeps the variables of a mutation and the data of a query in its caches, where
  // they could outlive the form. Both tokens contain "hush", so one search over the two caches
  // covers them.
  const held = [...client.getMutationCache().getAll(), ...client.getQueryCache().getAll()].map(({ state }) => state)
  expect(JSON.stringify(held)).not.toContain('hush')
})

it('gets another code once one has expired', async () => {
  const beginWecomInstall = vi.fn(async (_ws: string, _agent: string, _key: string) => ({
    session_id: 's',
    status: 'creating',
  }))
  // The first check reports an expired code, and the later ones a code that is ready to scan.
  const getWecomInstallStatus = vi
    .fn<() => Promise<object>>()
    .mockResolvedValueOnce({ status: 'error', error_reason: 'expired' })
    .mockResolvedValue({ status: 'pending', qr_code_url: 'https://scan.example/2' })
  await connectFern('WeCom', {
    listWecomInstallations: async () => platform(),
    beginWecomInstall,
    getWecomInstallStatus,
  })
  await expect.element(page.getByRole('alert')).toHaveTextContent('The code has expired.')
  await page.getByRole('button', { name: 'New code' }).click()
  await expect.element(page.getByText('Scan the code with WeCom')).toBeVisible()
  // The third argument of each start is collected in a set, which drops duplicates. A size of 2
  // means that the new code was requested with a different key than the expired one.
  const keys = beginWecomInstall.mock.calls.map(([, , key]) => key)
  expect(new Set(keys).size).toBe(2)
})

it('asks for the number that Weixin shows, and cancels only a login that did not end', async () => {
  const login = { id: 'l', qr_code_url: 'https://scan.example/3', expires_at: '' }
  // Three answers in order: a wrong number after a short delay, a bot that belongs to another
  // agent, and then success for any later call.
  const pollWeixinLogin = vi
    .fn<() => Promise<object>>()
    .mockImplementationOnce(async () => {
      // A field that is disabled meanwhile loses the focus with the next frame.
      for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
      throw new ApiError('This is not the number.', 422, 'Refused')
    })
    .mockRejectedValueOnce(
      new ApiError('Taken.', 409, 'Conflict', { code: 'weixin_already_connected', agent_name: 'Otis' }),
    )
    .mockResolvedValue({ ...login, status: 'confirmed' })
  const cancelWeixinLogin = vi.fn(async () => {})
  const server = {
    listWeixinInstallations: async () => platform(),
    beginWeixinLogin: async () => ({ ...login, status: 'need_verify_code' }),
    pollWeixinLogin,
    cancelWeixinLogin,
  }
  const first = await connectFern('Weixin', server)
  const number = page.getByRole('textbox', { name: 'Number' })
  const confirm = page.getByRole('button', { name: 'Confirm' })
  // Four characters, but one is a space, so this does not pass as a number.
  await number.fill('12 4')
  await expect.element(confirm).toBeDisabled()
  await number.fill('1234')
  // Submits from the keyboard, which leaves the focus in the field. The checks below expect it to
  // be there still after the refusal, with the number kept for correction.
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('This is not the number.')
  await expect.element(number).toHaveValue('1234')
  await expect.element(number).toHaveFocus()
  await confirm.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('already belongs to the agent Otis')
  await expect.element(confirm).toBeEnabled()
  // Neither refusal ends the login, so the user can try again with the same one. It is cancelled
  // only when the dialog goes away.
  expect(cancelWeixinLogin).not.toHaveBeenCalled()
  await first.unmount()
  expect(cancelWeixinLogin.mock.calls).toEqual([['acme', 'l']])

  // Both refusals are used up by now, so this second login is confirmed at the first attempt.
  const { onOpenChange, unmount } = await connectFern('Weixin', server)
  await number.fill('2468')
  await confirm.click()
  await expect.poll(() => onOpenChange.mock.calls).toEqual([[false]])
  await unmount()
  // The one call is left from the first half. Unmounting after a confirmed login adds none.
  expect(cancelWeixinLogin).toHaveBeenCalledTimes(1)
})

it('offers admins to remove the bot of an agent that is gone, and everybody to retry what failed', async () => {
  // Fails once, so that the retry button has something to recover from.
  const listLarkInstallations = vi
    .fn<() => Promise<object>>()
    .mockRejectedValueOnce(new ApiError('Down.', 500, 'Failed'))
    .mockResolvedValue(platform())
  const deleteSlackInstallation = vi.fn(async () => {})
  const server = {
    listLarkInstallations,
    // The answer depends on whether a deletion was recorded. The row can therefore change only if
    // the list is read again afterwards.
    listSlackInstallations: async () =>
      platform(deleteSlackInstallation.mock.calls.length > 0 ? [] : [{ agent_id: 'gone' }]),
    deleteSlackInstallation,
  }
  const screen = await show(<ChannelsTab />, { server })
  // Returns a polling assertion, because the text changes as queries settle. Each use has to be
  // awaited.
  const rowText = (channel: string) =>
    expect.poll(() => document.querySelector(`[data-channel=${channel}]`)?.textContent)
  await rowText('lark').toContain('Could not check')
  await page.getByRole('button', { name: 'Try again' }).click()
  await rowText('lark').toContain('No agent connected')
  await rowText('slack').toContain('Agent no longer exists')
  await page.getByRole('button', { name: 'Disconnect' }).click()
  // The row and the dialog both have a button of this name, so the search is limited to the
  // dialog.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Disconnect' }).click()
  await rowText('slack').toContain('No agent connected')
  expect(deleteSlackInstallation.mock.calls).toEqual([['acme', 'bot-0']])
  await screen.unmount()

  // Clearing the calls brings the orphaned bot back in the faked list. The second half thus shows
  // that a user who is not an admin gets no button to remove it.
  deleteSlackInstallation.mockClear()
  await show(<ChannelsTab />, { server, userId: 'priya' })
  // Waiting for a row first gives the checks for absence below a loaded list to look at.
  await expect.element(page.getByText('Slack', { exact: true })).toBeVisible()
  // Only admins see platforms that the server has not set up.
  await expect.element(page.getByText('Telegram', { exact: true })).not.toBeInTheDocument()
  await expect.element(page.getByRole('button')).not.toBeInTheDocument()
})

it('reads inactive groups page by page, and forgets one', async () => {
  // The bot in each group carries the same installation id that the component is given below.
  const groupOf = (id: string) => ({ conversation_id: id, conversation_title: id, bots: [{ installation_id: 'bot' }] })
  // The first page names the offset of the next one. The second has none, which ends the list.
  const listAgentDingTalkGroups = vi.fn(async (_agent: string, { offset }: { offset: number }) =>
    offset === 0 ? { groups: [groupOf('Harbour')], next_offset: 1 } : { groups: [groupOf('Ferry')] },
  )
  const forgetDingTalkGroup = vi.fn(async () => {})
  await show(
    <>
      <DingTalkBotGroups
        workspaceId="acme"
        agentId="fern"
        installationId="bot"
        groups={[]}
        inactiveCount={2}
        canForget
        isLoading={false}
        isError={false}
        onRetry={() => {}}
      />
      <Toaster />
    </>,
    { server: { listAgentDingTalkGroups, forgetDingTalkGroup } },
  )
  // The inactive groups are not requested until the list is opened. The number on its button comes
  // from `inactiveCount`.
  expect(listAgentDingTalkGroups).not.toHaveBeenCalled()
  await page.getByRole('button', { name: '2 inactive groups' }).click()
  await page.getByRole('button', { name: 'Show more' }).click()
  // This group is on the second page, so forgetting has to work for groups that were loaded later.
  // The search starts from its list item, since other groups can have a button of the same name.
  const ferry = page.getByRole('listitem').filter({ hasText: 'Ferry' })
  await ferry.getByRole('button', { name: 'Forget' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Forget group' }).click()
  await expect.element(page.getByText('Group forgotten')).toBeVisible()
  expect(forgetDingTalkGroup.mock.calls).toEqual([['acme', 'bot', 'Ferry']])
})

it('stays at the channels of an agent while the page above them is still loading', async () => {
  // The container is 400 pixels high and scrolls. The spacer of 600 pixels below the section
  // leaves enough room for the section to reach the top.
  await show(
    <NavigationProvider value={stillNavigation({ searchParams: new URLSearchParams('view=channels') })}>
      <div data-testid="page" style={{ height: 400, overflow: 'auto' }}>
        <div>
          <div data-testid="above" />
          <AgentChannelsSection agent={fern!} />
          <div style={{ height: 600 }} />
        </div>
      </div>
    </NavigationProvider>,
    { server: { listSlackInstallations: async () => platform() } },
  )
  await expect.element(page.getByText('Messaging channels')).toBeVisible()
  // Grows the content above only after the section is visible, as a section that loads late would.
  page.getByTestId('above').element().setAttribute('style', 'height: 900px')
  // The section now starts about 900 pixels down, less its small scroll margin. A value above 800
  // means that the page followed it.
  await expect.poll(() => page.getByTestId('page').element().scrollTop).toBeGreaterThan(800)
})
