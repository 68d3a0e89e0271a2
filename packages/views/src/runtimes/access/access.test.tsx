import '@quorvel/ui/styles.css'
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { workspaceKeys } from '@quorvel/core/workspace/keys.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { makeAgent } from '../../actors/actors.test-support.tsx'
import { crew, show } from '../../issues/pickers/pickers.test-support.tsx'
import { makeRuntime } from '../runtimes.test-support.tsx'
import { DeleteRuntimeDialog } from './delete-runtime-dialog.tsx'
import { RuntimeAccessEditor } from './runtime-access-editor.tsx'
import { RuntimeConcurrencyField } from './runtime-concurrency-field.tsx'

const runtime = makeRuntime()
const button = (name: string) => page.getByRole('button', { name, exact: true })
const refusal = (body: object) => new ApiError('Conflict', 409, '', body)
const server = (methods: object) => ({ listRuntimes: () => Promise.resolve([runtime]), ...methods })

it('deletes a runtime only with the agents that the person has seen', async () => {
  const fern = makeAgent('fern', { name: 'Fern', owner_id: 'mira' })
  const otis = makeAgent('otis', { name: 'Otis', owner_id: 'priya' })
  const deleteRuntime = vi.fn(() =>
    Promise.reject(refusal({ code: 'runtime_has_active_agents', active_agents: [fern] })),
  )
  const unbindAgentsAndDeleteRuntime = vi
    .fn()
    .mockRejectedValueOnce(refusal({ code: 'runtime_delete_plan_changed', active_agents: [fern, otis] }))
    .mockRejectedValueOnce(new Error('The disk is full'))
    .mockResolvedValue(undefined)
  const onDeleted = vi.fn()
  await show(
    <>
      <Toaster />
      <DeleteRuntimeDialog open onOpenChange={() => {}} runtime={runtime} wsId="acme" onDeleted={onDeleted} />
    </>,
    { agents: [], server: server({ deleteRuntime, unbindAgentsAndDeleteRuntime }) },
  )

  await button('Delete runtime').click()
  await expect.element(page.getByText('Agents have started to use this runtime. Check the list.')).toBeVisible()
  await expect.element(button('Delete runtime of 1 agent')).toBeDisabled()

  await page.getByRole('checkbox').click()
  await button('Delete runtime of 1 agent').click()
  await expect.element(page.getByRole('row', { name: 'Otis' })).toBeVisible()
  await expect.element(button('Delete runtime of 2 agents')).toBeDisabled()
  await expect.element(page.getByRole('checkbox')).not.toBeChecked()

  await page.getByRole('checkbox').click()
  await button('Delete runtime of 2 agents').click()
  await expect.element(page.getByText('The disk is full')).toBeVisible()
  expect(onDeleted).not.toHaveBeenCalled()
  await button('Delete runtime of 2 agents').click()
  await expect.poll(() => onDeleted.mock.calls.length).toBe(1)
  expect(unbindAgentsAndDeleteRuntime.mock.calls).toEqual([
    ['claude', ['fern']],
    ['claude', ['fern', 'otis']],
    ['claude', ['fern', 'otis']],
  ])
})

it('starts the plan over when the agents change while it is reviewed', async () => {
  const { client } = await show(
    <DeleteRuntimeDialog open onOpenChange={() => {}} runtime={runtime} wsId="acme" onDeleted={() => {}} />,
    { agents: [makeAgent('fern', { runtime_id: 'claude' })], server: server({}) },
  )
  await page.getByRole('checkbox').click()
  await expect.element(button('Delete runtime of 1 agent')).toBeEnabled()
  client.setQueryData(workspaceKeys.agents('acme'), [makeAgent('fern', { runtime_id: 'other' })])
  await expect.element(page.getByText('No agent uses it.')).toBeVisible()
})

it('restricts access only after a look at whose work that stops', async () => {
  const updateRuntime = vi.fn(() =>
    Promise.reject(
      refusal({
        code: 'runtime_access_in_use',
        nonowner_agents: [{ id: 'otis', name: 'Otis' }],
        active_task_ids: ['run-1'],
      }),
    ),
  )
  const revokeRuntimeWorkspaceAccess = vi
    .fn()
    .mockRejectedValueOnce(
      refusal({
        code: 'runtime_access_plan_changed',
        nonowner_agents: [{ id: 'otis', name: 'Otis' }, { id: 'nameless' }],
        active_task_ids: ['run-1', 'run-2'],
      }),
    )
    .mockResolvedValue(undefined)
  await show(
    <>
      <Toaster />
      <RuntimeAccessEditor runtime={makeRuntime({ visibility: 'public' })} />
    </>,
    { server: server({ updateRuntime, revokeRuntimeWorkspaceAccess }) },
  )
  await button('Members').click()
  await page.getByRole('checkbox', { name: 'Priya Raman' }).click()
  await button('Save').click()
  expect(updateRuntime).toHaveBeenCalledWith('claude', { visibility: 'private', shared_with: ['priya'] })

  const dialog = page.getByRole('alertdialog')
  await expect.element(dialog.getByText('Otis')).toBeVisible()
  await expect.element(button('Restrict access')).toBeDisabled()
  await dialog.getByRole('checkbox').click()
  await button('Restrict access').click()
  await expect.element(dialog.getByText('Check the new list')).toBeVisible()
  await expect.element(button('Restrict access')).toBeDisabled()
  await dialog.getByRole('checkbox').click()
  await button('Restrict access').click()
  await expect.element(page.getByText('Access restricted')).toBeVisible()
  expect(revokeRuntimeWorkspaceAccess.mock.calls).toEqual([
    ['claude', ['otis'], ['run-1'], ['priya']],
    ['claude', ['otis'], ['run-1', 'run-2'], ['priya']],
  ])
})

it('gives nobody access again from whom it was withdrawn without an event', async () => {
  const updateRuntime = vi.fn(() => Promise.resolve(runtime))
  const withdrawn = makeRuntime({ visibility: 'private', shared_with: ['wang'] })
  await show(<RuntimeAccessEditor runtime={makeRuntime({ visibility: 'private', shared_with: ['wang', 'jonas'] })} />, {
    server: { listRuntimes: () => Promise.resolve([withdrawn]), updateRuntime },
  })
  await page.getByRole('button', { name: 'Members', exact: true }).click()
  await page.getByRole('checkbox', { name: 'Priya Raman' }).click()
  await button('Save').click()
  await expect
    .poll(() => updateRuntime.mock.calls)
    .toEqual([['claude', { visibility: 'private', shared_with: ['wang', 'priya'] }]])
})

it('changes the limit of runs to what was typed, and keeps it for anything unreadable', async () => {
  const updateRuntime = vi.fn(() => Promise.resolve(runtime))
  await show(<RuntimeConcurrencyField runtime={makeRuntime({ max_concurrent_tasks: 4 })} canEdit />, {
    ...crew,
    server: server({ updateRuntime }),
  })
  const field = page.getByRole('spinbutton', { name: 'Runs at one time' })
  for (const unreadable of ['e', '0', '51']) {
    await userEvent.fill(field, '')
    await userEvent.type(field, `${unreadable}{Enter}`)
    await expect.element(field).toHaveValue(4)
  }
  expect(updateRuntime).not.toHaveBeenCalled()
  await userEvent.fill(field, '7')
  await userEvent.keyboard('{Enter}')
  // The record here stays as it was, as it does until the runtimes have been read again.
  await userEvent.tab()
  await expect.element(field).toHaveValue(7)
  await userEvent.fill(field, '')
  await userEvent.tab()
  expect(updateRuntime.mock.calls).toEqual([
    ['claude', { max_concurrent_tasks: 7 }],
    ['claude', { max_concurrent_tasks: null }],
  ])
})
