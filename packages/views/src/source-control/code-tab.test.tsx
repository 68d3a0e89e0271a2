import '@quorvel/ui/styles.css'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { configStore } from '@quorvel/core/config/config-store.ts'
import { codeHostKeys } from '@quorvel/core/source-control/code-hosts.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { afterEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { member, openFen } from '../settings/settings.test-support.tsx'
import { CodeTab } from './code-tab.tsx'

afterEach(() => configStore.setState({ vcsIntegrationAvailable: false }))

const account = { id: 'i1', account_login: 'fen', connected_by: 'Mira' }
const connected = { installations: [account], configured: true, can_manage: true }

const openCode = (github: object, members = [member('u1', 'owner')]) => {
  const fen = openFen(members)
  fen.cache.setQueryData(codeHostKeys.githubInstallations('w1'), github)
  return fen
}
const withToasts = (
  <>
    <CodeTab />
    <Toaster />
  </>
)

it('keeps both a switch and the merge target when the server is slow', async () => {
  let stored: Record<string, unknown> = { kept: 1 }
  const answers: (() => void)[] = []
  useFakeApi({
    listWorkspaces: async () => [{ id: 'w1', settings: stored }],
    updateWorkspace: (id: string, { settings = {} }: Partial<Workspace>) =>
      new Promise((resolve) => {
        answers.push(() => resolve({ id, settings: (stored = settings) }))
      }),
  })
  const { cache, inWindow } = openCode(connected)
  await cache.invalidateQueries({ queryKey: workspaceKeys.list(), refetchType: 'none' })
  await render(inWindow(withToasts))
  await page.getByRole('switch', { name: 'Link by identifier' }).click()
  await page.getByRole('combobox', { name: 'When all pull requests are merged' }).click()
  await page.getByRole('option', { name: 'In review' }).click()
  for (const turn of [0, 1]) {
    await expect.poll(() => answers.length).toBe(turn + 1)
    answers[turn]?.()
  }
  await expect
    .poll(() => stored)
    .toEqual({ kept: 1, github_auto_link_prs_enabled: false, pr_merge_status: 'in_review' })
  await expect.element(page.getByRole('switch', { name: 'Link by identifier' })).not.toBeChecked()
})

it('shows a member what is connected, without a way to change it', async () => {
  const { inWindow } = openCode({ ...connected, can_manage: false }, [member('u1', 'member'), member('u2', 'owner')])
  await render(inWindow(withToasts))
  await expect.element(page.getByText('Account fen')).toBeVisible()
  await expect.element(page.getByRole('note')).toBeVisible()
  await expect.element(page.getByRole('button')).not.toBeInTheDocument()
  for (const element of page.getByRole('switch').elements()) expect(element).toHaveAttribute('aria-disabled', 'true')
})

it('tells a failed read from "not connected"', async () => {
  useFakeApi({ listGitHubInstallations: () => Promise.reject(new Error('down')) })
  await render(openFen().inWindow(withToasts))
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not load the code hosts.')
  await expect.element(page.getByText('Not connected')).not.toBeInTheDocument()
})

it('keeps the form when a token is refused, and shows the webhook secret once', async () => {
  configStore.setState({ vcsIntegrationAvailable: true })
  const connectVCS = vi.fn<(ws: string, request: object) => Promise<object>>()
  connectVCS.mockRejectedValueOnce(new Error('Wrong token')).mockResolvedValue({
    webhook_url: '',
    webhook_path: '/hooks/1',
    webhook_secret: 'once',
  })
  const list = { connections: [], configured: true, can_manage: true }
  useFakeApi({ connectVCS, listVCSConnections: () => Promise.resolve(list) })
  const { cache, inWindow } = openCode(connected)
  await render(inWindow(withToasts))
  await page.getByRole('button', { name: 'Connect code host' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByLabelText('Address').fill(' https://git.example ')
  await dialog.getByLabelText('Access token').fill('secret-token')
  await dialog.getByRole('button', { name: 'Connect code host' }).click()
  await expect.element(page.getByText('Wrong token')).toBeVisible()
  await expect.element(dialog.getByLabelText('Access token')).toHaveValue('secret-token')
  await dialog.getByRole('button', { name: 'Connect code host' }).click()
  await expect.element(page.getByLabelText('Webhook address', { exact: true })).toHaveValue('/hooks/1')
  await expect.element(page.getByLabelText('Secret', { exact: true })).toHaveValue('once')
  expect(connectVCS.mock.lastCall?.[1]).toEqual({
    provider: 'forgejo',
    instance_url: 'https://git.example',
    access_token: 'secret-token',
  })
  await page.getByRole('button', { name: 'Done' }).click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  const held = [...cache.getMutationCache().getAll(), ...cache.getQueryCache().getAll()].map(({ state }) => state)
  expect(JSON.stringify(held)).not.toMatch(/secret-token|once/)
})

it('keeps the token for the next opening after Cancel, but not after it was discarded', async () => {
  configStore.setState({ vcsIntegrationAvailable: true })
  useFakeApi({ listVCSConnections: () => Promise.resolve({ connections: [], configured: true, can_manage: true }) })
  const { inWindow } = openCode(connected)
  await render(inWindow(withToasts))
  const connect = page.getByRole('button', { name: 'Connect code host' })
  const token = page.getByLabelText('Access token')
  await connect.click()
  await token.fill('secret-token')
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(token).not.toBeInTheDocument()
  await connect.click()
  await expect.element(token).toHaveValue('secret-token')
  await userEvent.keyboard('{Escape}')
  await page.getByRole('alertdialog').getByRole('button').last().click()
  await expect.element(token).not.toBeInTheDocument()
  await connect.click()
  await expect.element(token).toHaveValue('')
})
