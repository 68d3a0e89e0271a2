/*
 * Drives the squad creation dialog through a browser page with the two server calls replaced by
 * mocks. One member is refused on purpose, so the run covers the partly successful path: the squad
 * exists, a toast names the refusal, the dialog closes and the app still navigates to the new
 * squad.
 */
import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { went } from '../../actors/actors.test-support.tsx'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { ModalRegistry } from '../../modals/modal-registry.tsx'
import { useModalStore } from '../../modals/modal-store.ts'

const option = (name: string) => page.getByRole('option', { name })

it('creates a squad, and says which member could not join', async () => {
  const addSquadMember = vi.fn(async (_squad: string, { member_id }: { member_id: string }) => {
    if (member_id === 'priya') throw new ApiError('Priya has left', 409, '')
  })
  const createSquad = vi.fn(async (fields: object) => ({ id: 'new', ...fields }))
  await show(
    <>
      <ModalRegistry />
      <Toaster />
    </>,
    { server: { createSquad, addSquadMember } },
  )
  useModalStore.getState().open('create-squad')
  // The keyboard input below goes to whatever has focus, so the name field must have it first.
  await expect.element(page.getByLabelText('Name', { exact: true })).toHaveFocus()
  // Enter is pressed while no leader is chosen, so it must not create anything; the surrounding
  // spaces check the trimming.
  await userEvent.keyboard(' Night {Enter}')
  const submit = page.getByRole('button', { name: 'Create squad' })
  await expect.element(submit).toBeDisabled()

  // An agent that becomes the leader is removed from the further members.
  await page.getByRole('combobox', { name: /^More members/ }).click()
  await expect.element(page.getByRole('dialog', { name: /^More members/ })).toBeVisible()
  for (const name of ['Fern', 'Atlas', 'Priya Raman']) await option(name).click()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: /Choose an agent/ }).click()
  await expect.element(option('Idle')).not.toBeInTheDocument()
  await option('Atlas').click()
  await submit.click()

  await expect.element(page.getByText(/without Priya Raman: Priya has left/)).toBeVisible()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // The exact match also shows that an empty description and a missing avatar are left out of the
  // request.
  expect(createSquad).toHaveBeenCalledExactlyOnceWith({ name: 'Night', leader_id: 'atlas' })
  // Atlas was picked as a member and then became leader, so only two of the three picks are sent.
  expect(addSquadMember.mock.calls).toEqual([
    ['new', { member_type: 'agent', member_id: 'fern' }],
    ['new', { member_type: 'member', member_id: 'priya' }],
  ])
  expect(went).toHaveBeenLastCalledWith('push', '/acme/squads/new')
})
