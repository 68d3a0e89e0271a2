/*
 * Drives the tool server page in a browser against a fake API and checks what the user sees and
 * what is sent. Each test installs its API functions with `useFakeApi` before rendering, since the
 * list is requested as soon as the page mounts. Steps run in user order, and `expect.element`
 * retries until the page catches up, so it also serves to wait for a save or a toast. The fake
 * list never changes, so successful saves are proven by toasts and recorded calls, not by new
 * rows.
 */
import '@quorvel/ui/styles.css'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { member, openFen } from '../../settings/settings.test-support.tsx'
import { McpTab } from './mcp-tab.tsx'

/**
 * The two entries differ on purpose: one is in use and has no `enabled` field, the other has a
 * count of zero and is disabled. Their names also serve the duplicate check in the rename test.
 */
const servers = [
  { id: 's1', name: 'wiki', transport: 'http', agent_count: 2 },
  { id: 's2', name: 'maps', transport: 'stdio', agent_count: 0, enabled: false },
]
const listWorkspaceMcpServers = () => Promise.resolve(servers)
/**
 * The toaster is rendered next to the tab because several tests wait for the text of a toast.
 */
const shown = (
  <>
    <McpTab />
    <Toaster />
  </>
)

it('keeps a new server in its form when saving fails, and its keys nowhere else', async () => {
  const create = vi.fn<(ws: string, name: string, config: object) => Promise<unknown>>()
  // Only the first save fails. The second click on the same form then succeeds, which shows that a
  // retry needs no retyping.
  create.mockRejectedValueOnce(new Error('The server is down')).mockResolvedValue({})
  useFakeApi({ listWorkspaceMcpServers, createWorkspaceMcpServer: create })
  const { cache, inWindow } = openFen()
  await render(inWindow(shown))
  await page.getByRole('button', { name: 'Add server' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('textbox', { name: 'Name' }).fill('billing')
  await dialog.getByRole('textbox', { name: 'Command' }).fill('serve --key=hush')
  await dialog.getByRole('button', { name: 'Add server' }).click()
  await expect.element(page.getByText('The server is down')).toBeVisible()
  await expect.element(dialog.getByRole('textbox', { name: 'Command' })).toHaveValue('serve --key=hush')
  await dialog.getByRole('button', { name: 'Add server' }).click()
  await expect.element(page.getByText('Tool server added')).toBeVisible()
  // Collects the state of every mutation and query, where submitted variables and results would be
  // kept. The typed command contains "hush", so finding that word in the serialised state would
  // mean the key outlived the form.
  const held = [...cache.getMutationCache().getAll(), ...cache.getQueryCache().getAll()].map(({ state }) => state)
  expect(JSON.stringify(held)).not.toContain('hush')
})

it('asks before Escape discards a typed server, and stays open while it is being saved', async () => {
  // Leaves the save pending until the test rejects it, so the dialog can be examined in between.
  const saving = Promise.withResolvers<unknown>()
  useFakeApi({ listWorkspaceMcpServers, createWorkspaceMcpServer: () => saving.promise })
  await render(openFen().inWindow(shown))
  await page.getByRole('button', { name: 'Add server' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('textbox', { name: 'Name' }).fill('billing')
  const command = dialog.getByRole('textbox', { name: 'Command' })
  await command.fill('serve')
  await userEvent.keyboard('{Escape}')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Keep editing' }).click()
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument()
  // Focus has to be back in the command field, because the Enter below goes to the focused element
  // and submits the form from there.
  await expect.element(command).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  // The disabled button shows that saving has begun. Without this wait, the next Escape could
  // arrive too early and test the wrong state.
  await expect.element(dialog.getByRole('button', { name: 'Cancel' })).toBeDisabled()
  await userEvent.keyboard('{Escape}')
  saving.reject(new Error('The server is down'))
  await expect.element(page.getByText('The server is down')).toBeVisible()
  await expect.element(command).toHaveValue('serve')
  await userEvent.keyboard('{Escape}')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Discard' }).click()
  await expect.element(dialog).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Add server' }).click()
  // A discarded draft must not return when the dialog is opened again.
  await expect.element(command).toHaveValue('')
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument()
})

it('renames a server in its row, and refuses the name of another', async () => {
  const update = vi.fn<(ws: string, id: string, change: object) => Promise<unknown>>().mockResolvedValue({})
  useFakeApi({ listWorkspaceMcpServers, updateWorkspaceMcpServer: update })
  await render(openFen().inWindow(shown))
  await page.getByRole('button', { name: 'Rename the server wiki' }).click()
  const name = page.getByRole('textbox', { name: 'Rename the server' })
  // With "wiki" being renamed, "maps" belongs to the other server, "a b" contains a space, and the
  // single space is empty once trimmed.
  for (const [typed, fault] of [
    ['maps', 'Another tool server has this name.'],
    ['a b', 'Use only letters from A to Z'],
    [' ', 'The tool server needs a name.'],
  ] as const) {
    await name.fill(typed)
    await userEvent.keyboard('{Enter}')
    await expect.element(page.getByRole('alert')).toHaveTextContent(fault)
  }
  await name.fill('handbook')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Tool server renamed')).toBeVisible()
  // Exactly one call is expected, so none of the three refused names reached the API.
  expect(update.mock.calls).toEqual([['w1', 's1', { name: 'handbook' }]])
})

it('replaces the settings of a server without offering to change its name', async () => {
  const update = vi.fn<(ws: string, id: string, change: object) => Promise<unknown>>().mockResolvedValue({})
  useFakeApi({ listWorkspaceMcpServers, updateWorkspaceMcpServer: update })
  await render(openFen().inWindow(shown))
  await page.getByRole('button', { name: 'Replace the settings maps' }).click()
  const dialog = page.getByRole('dialog', { name: 'Replace the settings of maps' })
  await dialog.getByRole('textbox', { name: 'Command' }).fill('serve-maps')
  await expect.element(dialog.getByRole('textbox', { name: 'Name' })).not.toBeInTheDocument()
  await dialog.getByRole('button', { name: 'Save' }).click()
  await expect.element(page.getByText('Tool server saved')).toBeVisible()
  // The change holds only the new configuration, without a name.
  expect(update.mock.calls).toEqual([['w1', 's2', { config: { command: 'serve-maps' } }]])
})

it('lets a member read the library and change nothing', async () => {
  useFakeApi({ listWorkspaceMcpServers })
  await render(openFen([member('u1', 'member'), member('u2', 'owner')]).inWindow(shown))
  await expect.element(page.getByText('HTTP · 2 agents')).toBeVisible()
  await expect.element(page.getByText('Not used by any agent')).toBeVisible()
  await expect.element(page.getByRole('note')).toBeVisible()
  // No button at all may exist, which covers adding as well as the actions in the rows.
  await expect.element(page.getByRole('button')).not.toBeInTheDocument()
})
