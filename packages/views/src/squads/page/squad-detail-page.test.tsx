import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { useUnsavedTextStore } from '@quorvel/core/drafts/unsaved-text-store.ts'
import { squadDetailOptions } from '@quorvel/core/squads/squad-queries.ts'
import type { Squad } from '@quorvel/core/types/agent.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { InWindow, makeSquad } from '../../actors/actors.test-support.tsx'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { RoleEditor } from './role-editor.tsx'
import { SquadDetailPage } from './squad-detail-page.tsx'

beforeEach(() => page.viewport(1280, 900))

const night = makeSquad('night', {
  name: 'Night shift',
  description: 'Watches.',
  instructions: 'Be quiet.',
  leader_id: 'atlas',
  creator_id: 'mira',
  members: [
    { member_type: 'agent', member_id: 'atlas' },
    { member_type: 'member', member_id: 'priya', role: 'Reads' },
  ],
})

/** Opens the page with a server that stores changes, but rejects requests that match `refuse`. */
async function open({ userId = 'mira', refuse = '', saved = night } = {}) {
  let squad = saved
  const updateSquad = vi.fn(async (_id: string, changes: Partial<Squad>) => {
    if (Object.hasOwn(changes, refuse)) throw new ApiError('The squad is being moved.', 409, 'Conflict')
    return (squad = { ...squad, ...changes })
  })
  const addSquadMember = vi.fn(async () => undefined)
  const { unmount, client } = await show(
    <>
      <div className="h-screen">
        <SquadDetailPage squadId="night" />
      </div>
      <Toaster />
    </>,
    {
      userId,
      server: {
        getSquad: async () => squad,
        listSquadMemberStatuses: async () => [],
        listSquadBriefs: async () => [],
        listIssues: async () => ({ issues: [], total: 0 }),
        updateSquad,
        addSquadMember,
      },
    },
  )
  await expect.element(page.getByRole('heading', { name: 'Night shift' })).toBeVisible()
  return { updateSquad, addSquadMember, unmount, client }
}
const description = () => page.getByRole('textbox', { name: 'What this squad is for' })

it('saves a description that is left, none that Escape gives up, and begins again with a refused one', async () => {
  const { updateSquad } = await open({ refuse: 'description' })
  await page.getByRole('button', { name: 'Watches.' }).click()
  await description().fill('Sleeps.')
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Watches.' }).click()
  expect(updateSquad).not.toHaveBeenCalled()
  await description().fill('Watches the build.')
  await userEvent.tab()
  await expect.element(page.getByText('The squad is being moved.')).toBeVisible()
  expect(updateSquad.mock.calls).toEqual([['night', { description: 'Watches the build.' }]])
  await page.getByRole('button', { name: 'Watches.' }).click()
  await expect.element(description()).toHaveValue('Watches the build.')
})

it('does not overwrite a newer description with an earlier edit that was only looked at', async () => {
  const first = await open({ refuse: 'description' })
  await page.getByRole('button', { name: 'Watches.' }).click()
  await description().fill('Watches the build.')
  await userEvent.tab()
  await expect.poll(() => first.updateSquad.mock.calls).toHaveLength(1)
  await first.unmount()
  const { updateSquad } = await open({ saved: { ...night, description: 'Watches the tests.' } })
  const shown = page.getByRole('button', { name: 'Watches the tests.' })
  await shown.click()
  await expect.element(description()).toHaveValue('Watches the build.')
  await userEvent.tab()
  await expect.element(shown).toBeVisible()
  expect(updateSquad).not.toHaveBeenCalled()
  await shown.click()
  await description().fill('Watches both.')
  await userEvent.tab()
  await expect.poll(() => updateSquad.mock.calls).toEqual([['night', { description: 'Watches both.' }]])
})

it('renames the squad, and keeps a name that was refused', async () => {
  const { updateSquad } = await open()
  updateSquad.mockRejectedValueOnce(new ApiError('Another squad has this name.', 409, 'Conflict'))
  await page.getByRole('button', { name: 'More actions', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Rename…' }).click()
  const name = page.getByRole('textbox', { name: 'Rename squad' })
  await name.fill(' Day shift ')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Another squad has this name.')).toBeVisible()
  await expect.element(name).toHaveValue(' Day shift ')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('heading', { name: 'Day shift' })).toBeVisible()
  expect(updateSquad).toHaveBeenLastCalledWith('night', { name: 'Day shift' })
})

it('adds the member whose name is typed right after opening the dialog', async () => {
  const { addSquadMember } = await open()
  await page.getByRole('button', { name: 'Add member' }).click()
  await expect.element(page.getByRole('dialog', { name: 'Add a member' })).toBeVisible()
  await userEvent.keyboard('mira{Enter}')
  await userEvent.tab()
  await userEvent.keyboard('Tester{Enter}')
  await expect
    .poll(() => addSquadMember.mock.calls)
    .toEqual([['night', { member_type: 'member', member_id: 'mira', role: 'Tester' }]])
})

it('makes the agent the leader whose name is typed in the menu', async () => {
  const members = [...night.members!, { member_type: 'agent' as const, member_id: 'fern' }]
  const { updateSquad } = await open({ saved: { ...night, members } })
  await page.getByRole('button', { name: 'Atlas', exact: true }).click()
  await expect.element(page.getByRole('menu')).toHaveFocus()
  await userEvent.keyboard('fern{Enter}')
  await expect.poll(() => updateSquad.mock.calls).toEqual([['night', { leader_id: 'fern' }]])
})

it('saves the role of a member, trimmed and once', async () => {
  const { addSquadMember } = await open()
  await page.getByRole('button', { name: '· Reads' }).click()
  await page.getByRole('textbox', { name: 'Role' }).fill('  Reads logs ')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('textbox', { name: 'Role' })).not.toBeInTheDocument()
  expect(addSquadMember.mock.calls).toEqual([
    ['night', { member_type: 'member', member_id: 'priya', role: 'Reads logs' }],
  ])
})

it('keeps a role whose save fails, although Escape was pressed during the save', async () => {
  const saving = Promise.withResolvers<undefined>()
  const onSave = vi.fn(() => saving.promise)
  await render(
    <InWindow>
      <RoleEditor value="Reads" onSave={onSave} />
    </InWindow>,
  )
  await page.getByRole('button', { name: '· Reads' }).click()
  await userEvent.keyboard('{Control>}a{/Control}Writes{Enter}{Escape}')
  expect(onSave).toHaveBeenCalledOnce()
  saving.reject(new Error('No'))
  const field = page.getByRole('textbox', { name: 'Role' })
  await expect.element(field).not.toHaveAttribute('readonly')
  await expect.element(field).toHaveValue('Writes')
})

it('keeps the editor for instructions open if the person goes on typing during the save', async () => {
  const { updateSquad } = await open()
  const saving = Promise.withResolvers<Squad>()
  updateSquad.mockReturnValueOnce(saving.promise)
  await page.getByRole('button', { name: 'Edit' }).click()
  await userEvent.keyboard(' Sleep')
  await page.getByRole('button', { name: 'Save' }).click()
  await vi.waitFor(() => expect(updateSquad).toHaveBeenCalledOnce())
  const field = page.getByRole('textbox', { name: 'Instructions' })
  await field.click()
  await userEvent.keyboard('{Control>}{End}{/Control} well')
  saving.resolve({ ...night, instructions: 'Be quiet. Sleep' })
  await expect.element(page.getByRole('button', { name: 'Cancel' })).toBeEnabled()
  await userEvent.keyboard('.')
  await expect.element(field).toHaveTextContent('Be quiet. Sleep well.')
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.element(field).not.toBeInTheDocument()
  expect(updateSquad).toHaveBeenLastCalledWith('night', { instructions: 'Be quiet. Sleep well.' })
})

it('keeps the role that a colleague gave a member while its field was open', async () => {
  const onSave = vi.fn(async () => {})
  const field = (role: string) => (
    <InWindow>
      <RoleEditor value={role} onSave={onSave} />
    </InWindow>
  )
  const screen = await render(field('Reads'))
  await page.getByRole('button', { name: '· Reads' }).click()
  await screen.rerender(field('Writes'))
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('button', { name: '· Writes' })).toBeVisible()
  expect(onSave).not.toHaveBeenCalled()
})

it('saves the last keys of the instructions, and how work is handed on', async () => {
  const { updateSquad } = await open()
  await page.getByRole('radio', { name: /^Direct/ }).click()
  await expect.poll(() => updateSquad.mock.calls).toEqual([['night', { handoff_mode: 'direct' }]])
  await page.getByRole('button', { name: 'Edit' }).click()
  await userEvent.keyboard(' Sleep')
  const save = page.getByRole('button', { name: 'Save' })
  await expect.element(save).toBeEnabled()
  await userEvent.keyboard(' well.')
  ;(save.element() as HTMLButtonElement).click()
  await expect.element(page.getByText('Be quiet. Sleep well.')).toBeVisible()
  expect(updateSquad).toHaveBeenLastCalledWith('night', { instructions: 'Be quiet. Sleep well.' })
})

it('keeps unsaved instructions while the page is closed, and says if somebody else has changed them since', async () => {
  const first = await open()
  const field = page.getByRole('textbox', { name: 'Instructions' })
  const conflict = page.getByText('Someone changed this text at the same time.')
  await page.getByRole('button', { name: 'Edit' }).click()
  await field.click()
  await userEvent.keyboard('{Control>}{End}{/Control} Sleep.')
  await first.unmount()
  const second = await open()
  await expect.element(field).toHaveTextContent('Be quiet. Sleep.')
  await expect.element(conflict).not.toBeInTheDocument()
  await second.unmount()
  const third = await open({ saved: { ...night, instructions: 'Be loud.' } })
  await expect.element(field).toHaveTextContent('Be quiet. Sleep.')
  await expect.element(conflict).toBeVisible()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByText('Be loud.')).toBeVisible()
  await third.unmount()
  await open()
  await expect.element(page.getByText('Be quiet.')).toBeVisible()
  await expect.element(field).not.toBeInTheDocument()
})

it('edits the instructions as a colleague has left them, also if that was while the editor was open', async () => {
  const { client, unmount } = await open()
  const field = page.getByRole('textbox', { name: 'Instructions' })
  const conflict = page.getByText('Someone changed this text at the same time.')
  await page.getByRole('button', { name: 'Edit' }).click()
  await expect.element(field).toHaveTextContent('Be quiet.')
  client.setQueryData(squadDetailOptions('acme', 'night').queryKey, { ...night, instructions: 'Be loud.' })
  await expect.element(field).toHaveTextContent('Be loud.')
  await field.click()
  await userEvent.keyboard('{Control>}{End}{/Control} Sleep.')
  await expect.element(page.getByText('Unsaved changes')).toBeVisible()
  await expect.element(conflict).not.toBeInTheDocument()
  await unmount()

  // Editing a restored, unsaved text doesn't report a conflict either.
  await open({ saved: { ...night, instructions: 'Be loud.' } })
  await expect.element(field).toHaveTextContent('Be loud. Sleep.')
  await field.click()
  await userEvent.keyboard('{Control>}{End}{/Control} Well.')
  await vi.waitFor(() => expect(JSON.stringify(useUnsavedTextStore.getState().texts)).toContain('Well.'))
  await expect.element(conflict).not.toBeInTheDocument()
})

it('lets people who may not manage the squad only read', async () => {
  await open({ userId: 'priya' })
  await expect.element(page.getByText('Be quiet.')).toBeVisible()
  await expect.element(page.getByText('· Reads')).toBeVisible()
  for (const name of ['Edit', 'Watches.', '· Reads', 'Add member', 'More actions'])
    await expect.element(page.getByRole('button', { name, exact: true })).not.toBeInTheDocument()
  await expect.element(page.getByRole('radio', { name: /^Direct/ })).toBeDisabled()
})
