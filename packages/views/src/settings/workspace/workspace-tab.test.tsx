/*
 * Runs the whole settings tab in a browser against a fake API and checks which requests leave it.
 * Each test first installs the API functions it needs, then renders the tab in the window from
 * `openFen` and works with it through accessible roles and names. The expected calls show the
 * starting point: workspace "w1" with the name "Fen", the slug "fen" and the prefix "FEN". Some
 * tests write to the query cache directly to supply data or to imitate news from the server.
 */
import '@quorvel/ui/styles.css'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { projectKeys } from '@quorvel/core/projects/keys.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { registerText } from '@quorvel/ui/lib/typed-text.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { member, openFen } from '../settings.test-support.tsx'
import WorkspaceTab from './workspace-tab.tsx'

it('says that a text could not be saved, keeps it, and sends it again when the field is left', async () => {
  const update = vi.fn<(id: string, patch: Partial<Workspace>) => Promise<unknown>>()
  // Only the first request fails, so "Saved" can appear only after a second one.
  update.mockRejectedValueOnce(new Error('down')).mockResolvedValue({ id: 'w1', context: 'Boats' })
  useFakeApi({ updateWorkspace: update })
  await render(openFen().inWindow(<WorkspaceTab />))
  const context = page.getByRole('textbox', { name: 'Context for agents' })
  await context.fill('Boats')
  await expect.element(page.getByText('Could not save')).toBeVisible()
  await expect.element(context).toHaveValue('Boats')
  // Moves the focus without touching the text again, so leaving the field is what triggers the
  // second attempt.
  await page.getByRole('textbox', { name: 'Description' }).click()
  await expect.element(page.getByText('Saved')).toBeVisible()
  expect(update.mock.calls).toEqual([
    ['w1', { context: 'Boats' }],
    ['w1', { context: 'Boats' }],
  ])
})

it('keeps all of a pasted text that is too long, and saves it only once it is short enough', async () => {
  const update = vi.fn<(id: string, patch: Partial<Workspace>) => Promise<unknown>>()
  // Answers with the patch merged into the workspace, as a server that accepted the change would.
  update.mockImplementation((id, patch) => Promise.resolve({ id, slug: 'fen', name: 'Fen', ...patch }))
  useFakeApi({ updateWorkspace: update })
  const { inWindow } = openFen()
  const { rerender } = await render(inWindow(<WorkspaceTab />))
  const description = page.getByRole('textbox', { name: 'Description' })
  // 400 times "word " makes 2000 characters, and "end" makes it 2003, which is 3 over the limit
  // for descriptions.
  const text = `${'word '.repeat(400)}end`
  await description.click()
  // Inserts everything in one step, as a paste does, instead of key by key.
  document.execCommand('insertText', false, text)
  await expect.element(page.getByText('2003 / 2000 · 3 characters over')).toBeVisible()
  // Leaving the field would normally save. Then the tab is unmounted and mounted again, which must
  // neither save the long text nor lose it.
  await page.getByRole('textbox', { name: 'Context for agents' }).click()
  await rerender(inWindow(null))
  await rerender(inWindow(<WorkspaceTab />))
  await expect.element(description).toHaveValue(text)
  expect(update).not.toHaveBeenCalled()
  await description.click()
  // Three deletions remove "end" and leave exactly 2000 characters, so the limit itself is still
  // allowed. The remaining text ends with a space, which has to be sent too.
  await userEvent.keyboard('{Control>}{End}{/Control}{Backspace}{Backspace}{Backspace}')
  await expect.poll(() => update.mock.calls).toEqual([['w1', { description: text.slice(0, -3) }]])
})

// Typing a letter and deleting it leaves the field edited but equal to the old value. Saving that
// old value on leaving would overwrite the colleague's change, so the field has to take over the
// new value and send nothing.
it.each([
  ['Name', 'Fenland'],
  ['Description', 'Boats'],
  ['Issue prefix', 'BOAT'],
])('keeps what a colleague has changed in %s while it was edited and changed back here', async (label, theirs) => {
  const update = vi.fn(async () => ({ id: 'w1' }))
  useFakeApi({ updateWorkspace: update })
  const { cache, inWindow } = openFen()
  await render(inWindow(<WorkspaceTab />))
  const field = page.getByRole('textbox', { name: label, exact: true })
  await field.click()
  await userEvent.keyboard('{End}')
  // Both changes in one task, so that the field can't save in between.
  document.execCommand('insertText', false, 'a')
  document.execCommand('delete')
  // Stands for a refreshed list that arrives while the field still has the focus. All three values
  // change at once, so every row of the table can use the same data.
  cache.setQueryData(workspaceKeys.list(), [
    { id: 'w1', slug: 'fen', name: 'Fenland', description: 'Boats', issue_prefix: 'BOAT' },
  ])
  // This example can only appear after the new list was rendered, which guarantees that the field
  // is left after the update and not before.
  await expect.element(page.getByText('BOAT-123')).toBeVisible()
  await userEvent.tab()
  await expect.element(field).toHaveValue(theirs)
  expect(update).not.toHaveBeenCalled()
})

// Both the saved prefix and an empty field count as going back to "FEN", so the error has to
// disappear without a second request.
it.each(['FEN', ''])('has nothing left to save once a refused issue prefix was changed to "%s"', async (text) => {
  // Refuses every call, so an unwanted second attempt would show up in the message as well as in
  // the call count.
  const updateWorkspace = vi.fn().mockRejectedValue(new Error('Taken'))
  useFakeApi({ updateWorkspace })
  await render(openFen().inWindow(<WorkspaceTab />))
  const prefix = page.getByRole('textbox', { name: 'Issue prefix' })
  await prefix.fill('BOAT')
  await userEvent.tab()
  await expect.element(page.getByText('Could not save')).toBeVisible()
  await prefix.fill(text)
  await userEvent.tab()
  await expect.element(page.getByText('Could not save')).not.toBeInTheDocument()
  await expect.element(prefix).toHaveValue('FEN')
  expect(updateWorkspace).toHaveBeenCalledOnce()
})

it('discards a new issue prefix with Escape', async () => {
  const updateWorkspace = vi.fn()
  useFakeApi({ updateWorkspace })
  await render(openFen().inWindow(<WorkspaceTab />))
  const prefix = page.getByRole('textbox', { name: 'Issue prefix' })
  await prefix.fill('BOAT')
  await userEvent.keyboard('{Escape}')
  // Leaving the field is what saves a prefix, so this step proves that Escape really dropped
  // "BOAT" and didn't just hide it.
  await userEvent.tab()
  await expect.element(prefix).toHaveValue('FEN')
  expect(updateWorkspace).not.toHaveBeenCalled()
})

it('draws a logo from text and saves it', async () => {
  const uploadFile = vi.fn<(file: File) => Promise<object>>().mockResolvedValue({ id: 'f1', url: '/logo.png' })
  const updateWorkspace = vi.fn<(id: string, patch: Partial<Workspace>) => Promise<unknown>>()
  updateWorkspace.mockResolvedValue({ id: 'w1', avatar_url: '/logo.png' })
  useFakeApi({ uploadFile, updateWorkspace, getBaseUrl: () => '' })
  await render(openFen().inWindow(<WorkspaceTab />))
  await page.getByRole('button', { name: 'Change avatar' }).click()
  await page.getByRole('button', { name: 'Use text…' }).click()
  await page.getByRole('textbox', { name: 'Text' }).fill('Fn')
  await userEvent.keyboard('{Enter}')
  // Waits for the end of the chain: the drawn image is uploaded first, and the address from that
  // answer is then saved as the workspace's avatar.
  await expect.poll(() => updateWorkspace.mock.calls).toEqual([['w1', { avatar_url: '/logo.png' }]])
  expect(uploadFile.mock.calls[0]?.[0].type).toBe('image/png')
})

it('tells a plain member whom to ask', async () => {
  useFakeApi({})
  // The notice has to pick the owner's name, Jonas, from the list of members.
  await render(openFen([member('u1', 'member'), member('u2', 'owner', 'Jonas')]).inWindow(<WorkspaceTab />))
  await expect.element(page.getByRole('note')).toHaveTextContent('ask Jonas')
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { name: 'Delete workspace' })).not.toBeInTheDocument()
})

it('deletes only after the exact name was typed', async () => {
  const deleteWorkspace = vi.fn<(id: string) => Promise<void>>().mockRejectedValue(new Error('The server said no'))
  // A list request that never finishes can't replace the cached workspaces during the test.
  useFakeApi({ deleteWorkspace, listWorkspaces: () => new Promise(() => {}) })
  await render(openFen().inWindow(<WorkspaceTab />))
  await page.getByRole('button', { name: 'Delete workspace' }).click()
  const confirm = page.getByRole('dialog').getByRole('button', { name: 'Delete workspace' })
  const name = page.getByRole('dialog').getByRole('textbox')
  // Wrong case, a space after the name and a space before it: the comparison must neither ignore
  // case nor trim. Enter is pressed each time because it could submit the form without the button.
  for (const typed of ['fen', 'Fen ', ' Fen']) {
    await name.fill(typed)
    await userEvent.keyboard('{Enter}')
    await expect.element(confirm).toBeDisabled()
  }
  expect(deleteWorkspace).not.toHaveBeenCalled()
  await name.fill('Fen')
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => deleteWorkspace.mock.calls).toEqual([['w1']])
  // After the refusal the dialog is still open, with the name in place and the button ready for
  // another try.
  await expect.element(confirm).toBeEnabled()
  await expect.element(name).toHaveValue('Fen')
})

it('names the lead of a private project first, and counts those it leaves out', async () => {
  useFakeApi({})
  const { cache, inWindow } = openFen()
  // Uses the name as the id too, so `lead_id: 'Dan'` points to the fourth of five people. Dan
  // moves to the front, Ana and Ben follow, and 5 - 3 = 2 are only counted.
  const people = ['Ana', 'Ben', 'Cleo', 'Dan', 'Eve'].map((name) => ({ user_id: name, name }))
  const project = { icon: null, archived_at: null, is_member: false, lead_type: 'member', lead_id: 'Dan' }
  cache.setQueryData(projectKeys.privateOverview('w1'), [
    { ...project, id: 'p1', title: 'Move', members: people },
    { ...project, id: 'p2', title: 'Empty', members: [] },
  ])
  await render(inWindow(<WorkspaceTab />))
  await expect.element(page.getByText('Dan (lead), Ana, Ben, 2 more')).toBeVisible()
  await expect.element(page.getByText('Nobody is in this project.')).toBeVisible()
})

it('leaves the window before the request, and still says why the server refuses', async () => {
  const leaveWorkspace = vi.fn<(id: string) => Promise<void>>().mockRejectedValue(new Error('You are the last owner.'))
  useFakeApi({ leaveWorkspace, listWorkspaces: () => new Promise(() => {}) })
  const { cache, inWindow } = openFen()
  const moor = { id: 'w2', slug: 'moor', name: 'Moor', issue_prefix: 'MOO' }
  // Adds a second workspace, since leaving navigates only if there is another one to open.
  cache.setQueryData<Workspace[]>(workspaceKeys.list(), (held = []) => [...held, moor])
  const { rerender } = await render(<div />)
  // Replaces the tab with just the toaster, as a real navigation would remove the page. The
  // server's message must therefore still appear after the component that sent the request is
  // gone.
  const push = vi.fn<(path: string) => void>(() => void rerender(<Toaster />))
  await rerender(inWindow(<WorkspaceTab />, { push }))
  await page.getByRole('button', { name: 'Leave workspace' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Leave workspace' }).click()
  await expect.element(page.getByText('You are the last owner.')).toBeVisible()
  expect(push.mock.calls).toEqual([['/moor/issues']])
})

it.each([
  { name: 'Leave workspace', request: 'leaveWorkspace' },
  { name: 'Delete workspace', request: 'deleteWorkspace' },
])('$name: asks about unsaved text in another tab before the request is sent', async ({ name, request }) => {
  const send = vi.fn<(id: string) => Promise<void>>().mockResolvedValue()
  useFakeApi({ [request]: send, listWorkspaces: () => new Promise(() => {}) })
  let isChanged = true
  const ask = vi.fn<(proceed: () => void) => void>()
  // Registers a text that counts as unsaved and as being in another tab. The function it returns
  // is run at the end of the test, so that the entry doesn't affect later tests.
  onTestFinished(registerText({ isInBackground: () => true, isChanged: () => isChanged, ask }))
  await render(openFen().inWindow(<WorkspaceTab />))
  await page.getByRole('button', { name }).click()
  const dialog = page.getByRole(request === 'leaveWorkspace' ? 'alertdialog' : 'dialog')
  // The delete button in the dialog stays disabled until the exact name is entered.
  if (request === 'deleteWorkspace') {
    await dialog.getByRole('textbox').click()
    await userEvent.keyboard('Fen')
  }
  await dialog.getByRole('button', { name }).click()
  await expect.element(dialog).not.toBeInTheDocument()
  expect(ask).toHaveBeenCalledOnce()
  expect(send).not.toHaveBeenCalled()
  // Plays the user's answer: the text no longer counts as unsaved, and the callback that was
  // handed to `ask` continues with the request.
  isChanged = false
  ask.mock.calls[0]![0]()
  await vi.waitFor(() => expect(send).toHaveBeenCalledWith('w1'))
})
