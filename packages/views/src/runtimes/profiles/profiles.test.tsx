import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import type { RuntimeProfileInput } from '@quorvel/core/api/endpoints/runtimes.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { makeProfile } from '../runtimes.test-support.tsx'
import { RuntimeProfilesDialog } from './runtime-profiles-dialog.tsx'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const field = (name: string) => page.getByRole('textbox', { name, exact: true })

it('creates a custom runtime, and keeps what was typed when the server refuses it', async () => {
  const profiles = [makeProfile()]
  const createRuntimeProfile = vi.fn((_ws: string, input: RuntimeProfileInput) => {
    if (profiles.some(({ display_name }) => display_name === input.display_name))
      return Promise.reject(new ApiError('Conflict', 409, '', { error: 'name' }))
    const created = makeProfile({ id: 'new', ...input, description: input.description ?? null })
    profiles.push(created)
    return Promise.resolve(created)
  })
  await show(<RuntimeProfilesDialog wsId="acme" onClose={() => {}} />, {
    server: { listRuntimeProfiles: () => Promise.resolve([...profiles]), createRuntimeProfile },
  })
  await button('New custom runtime').click()
  await button('Codex').click()
  await field('Name').fill('Careful reviewer')
  await field('Command line').fill('run "two words')
  await button('Create runtime').click()
  await expect.element(page.getByText('A quotation mark is not closed.')).toBeVisible()
  expect(createRuntimeProfile).not.toHaveBeenCalled()

  await field('Command line').fill('run "two words"')
  await button('Create runtime').click()
  await expect.element(page.getByText('Another custom runtime has this name.')).toBeVisible()
  await field('Name').fill('Night shift')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText(`run 'two words'`)).toBeVisible()
  expect(createRuntimeProfile.mock.lastCall).toEqual([
    'acme',
    { display_name: 'Night shift', runtime_type: 'codex', command_name: 'run', fixed_args: ['two words'] },
  ])
})

it('opens at the first choice, so that Enter does not close it', async () => {
  await show(<RuntimeProfilesDialog wsId="acme" intent="create" onClose={() => {}} />, {
    server: { listRuntimeProfiles: () => Promise.resolve([]) },
  })
  await expect.element(page.getByRole('group').getByRole('button').first()).toHaveFocus()
})

it('keeps what somebody else has changed since the form was opened', async () => {
  const updateRuntimeProfile = vi.fn(async (..._sent: unknown[]) => makeProfile())
  const profile = makeProfile({ description: 'Old' })
  const theirs = makeProfile({ description: 'Theirs', command_name: 'wrap2', fixed_args: [] })
  await show(<RuntimeProfilesDialog wsId="acme" intent="edit" initialProfile={profile} onClose={() => {}} />, {
    server: { listRuntimeProfiles: async () => [theirs], updateRuntimeProfile },
  })
  await field('Name').click()
  await userEvent.keyboard('{End} II')
  await button('Save').click()
  await expect
    .poll(() => updateRuntimeProfile.mock.lastCall?.[2])
    .toEqual({
      display_name: `${profile.display_name} II`,
      command_name: 'wrap2',
      fixed_args: [],
      description: 'Theirs',
    })
})

it('does not close the next form when a cancelled one has been saved', async () => {
  const created = Promise.withResolvers<ReturnType<typeof makeProfile>>()
  const screen = (
    <>
      <Toaster />
      <RuntimeProfilesDialog wsId="acme" onClose={() => {}} />
    </>
  )
  await show(screen, {
    server: {
      listRuntimeProfiles: () => Promise.resolve([makeProfile()]),
      createRuntimeProfile: () => created.promise,
    },
  })
  const openForm = async () => {
    await button('New custom runtime').click()
    await button('Codex').click()
  }
  await openForm()
  await field('Name').fill('Night shift')
  await field('Command line').fill('run')
  await button('Create runtime').click()
  await button('Cancel').click()
  await openForm()
  await field('Name').fill('Day shift')
  created.resolve(makeProfile({ id: 'new' }))
  await expect.element(page.getByText('Custom runtime created')).toBeVisible()
  await userEvent.keyboard(' II')
  await expect.element(field('Name')).toHaveValue('Day shift II')
})

it('gives a custom runtime without a machine the chosen one', async () => {
  const updateRuntimeProfile = vi.fn(() => Promise.resolve(makeProfile()))
  const onClose = vi.fn()
  const profile = makeProfile({ daemon_id: null })
  const desk = { id: 'r', name: 'Claude (Desk)', provider: 'claude', runtime_mode: 'local', status: 'online' }
  await show(<RuntimeProfilesDialog wsId="acme" intent="edit" initialProfile={profile} onClose={onClose} />, {
    server: {
      listRuntimeProfiles: () => Promise.resolve([profile]),
      listRuntimes: () => Promise.resolve([{ ...desk, daemon_id: 'desk' }]),
      updateRuntimeProfile,
    },
  })
  await page.getByRole('combobox', { name: 'Machine' }).click()
  await page.getByRole('option', { name: 'Desk' }).click()
  await button('Save').click()
  await expect.poll(() => onClose.mock.calls.length).toBe(1)
  expect(updateRuntimeProfile).toHaveBeenCalledWith(
    'acme',
    'wrapper',
    expect.objectContaining({ daemon_id: 'desk', command_name: 'wrap', fixed_args: ['--mode', 'two words'] }),
  )
})
