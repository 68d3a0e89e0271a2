/*
 * Runs the command-line tool section against a stubbed server and a stubbed release lookup. One
 * test walks through refusal, failure, retry and a refused cancellation; the other joins an update
 * already under way and follows it to its end.
 */
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { buildRuntimeMachines } from '@quorvel/core/runtimes/runtime-machines.ts'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../../issues/pickers/pickers.test-support.tsx'
import { makeRuntime } from '../runtimes.test-support.tsx'
import { MachineCliSection } from './machine-cli-section.tsx'

const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Builds the server's answer about one update. The given fields override the defaults, so a test
 * names only what matters to it.
 */
const update = (status: string, fields = {}) => ({
  id: 'u1',
  status,
  target_version: 'v1.10.0',
  output: '',
  error: '',
  cancellable: false,
  active_tasks: 0,
  ...fields,
})

it('updates a machine, and tells failures from a machine that was merely busy', async () => {
  // The installed version is 1.9.0, so the button appears only if versions are compared by number:
  // compared as text, "1.10.0" would sort before "1.9.0".
  vi.spyOn(window, 'fetch').mockImplementation(() => Promise.resolve(Response.json({ tag_name: 'v1.10.0' })))
  // Each click takes the next answer, so their order must match the clicks below: a busy machine,
  // a real failure, then an update that runs.
  const answers = [
    update('failed', { error: 'agent work is starting or still active' }),
    update('failed', { error: 'checksum mismatch' }),
    update('running', { cancellable: true }),
  ]
  const initiateUpdate = vi.fn(() => Promise.resolve(answers.shift()))
  const runtime = makeRuntime({ metadata: { cli_version: '1.9.0' } })
  const [machine] = buildRuntimeMachines([runtime], { now: Date.now() })
  await show(<MachineCliSection machine={machine!} currentUserId="mira" />, {
    server: {
      initiateUpdate,
      getActiveUpdate: () => Promise.resolve(null),
      // Keeps the update unfinished, so that the cancel button is still there when the test clicks
      // it.
      getUpdateResult: () => Promise.resolve(update('running', { cancellable: true })),
      cancelUpdate: () => Promise.reject(new ApiError('Conflict', 409, '', {})),
    },
  })
  await button('Update').click()
  await expect.element(page.getByText('Agents are working on this machine. Try again later.')).toBeVisible()
  // After a refusal because of running work the ordinary button is back, whereas a real failure
  // offers "Try again" instead.
  await button('Update').click()
  await expect.element(page.getByText('Update failed')).toBeVisible()
  await expect.element(page.getByText('checksum mismatch')).toBeVisible()
  await button('Try again').click()
  await expect.element(page.getByText('Updating…')).toBeVisible()
  await button('Cancel update').click()
  await expect.element(page.getByText('The update has begun and can no longer be cancelled.')).toBeVisible()
  expect(initiateUpdate).toHaveBeenCalledWith('claude', 'v1.10.0')
})

it('follows an update that somebody else has started, until it is done', async () => {
  // Reports completion at the first request, so a second call would mean that polling went on
  // after the end.
  const getUpdateResult = vi.fn(() => Promise.resolve(update('completed', { output: 'Version 1.10.0 is installed.' })))
  const runtime = makeRuntime({ metadata: { cli_version: '1.9.0' } })
  const [machine] = buildRuntimeMachines([runtime], { now: Date.now() })
  await show(<MachineCliSection machine={machine!} currentUserId="mira" />, {
    server: { getActiveUpdate: () => Promise.resolve(update('running')), getUpdateResult },
  })
  await expect.element(page.getByText('Updating…')).toBeVisible()
  await expect.element(page.getByText('Version 1.10.0 is installed.')).toBeVisible()
  // The result is shown only for a while and then goes away without any action by the user.
  await expect.element(page.getByText('Version 1.10.0 is installed.')).not.toBeInTheDocument()
  expect(getUpdateResult).toHaveBeenCalledOnce()
})
