import { expect, it } from 'vitest'
import type { AgentRuntime } from '../types/runtime.ts'
import { findMachine, resolveRuntimeSettingsTarget } from './machine-locator.ts'
import { buildRuntimeMachines } from './runtime-machines.ts'

const on = (daemon_id: string, id: string): AgentRuntime => ({
  id,
  name: 'Codex',
  provider: 'codex',
  runtime_mode: 'local',
  status: 'online',
  daemon_id,
})
const runtimes = [on('desk', 'r1'), on('shelf', 'r2')]

it.each([
  ['local:shelf', 'local:shelf'],
  ['r2', 'local:shelf'],
  ['local:placeholder', 'local:desk'],
  ['elsewhere', undefined],
])('an address with %s leads to %s', (locator, machineId) => {
  const machines = buildRuntimeMachines(runtimes, { now: 0, localDaemonId: 'desk' })
  expect(findMachine(machines, locator)?.id).toBe(machineId)
})

it('finds a runtime on its own machine only', () => {
  expect(resolveRuntimeSettingsTarget(runtimes, 'local:desk', 'r1')?.runtime.id).toBe('r1')
  expect(resolveRuntimeSettingsTarget(runtimes, 'local:desk', 'r2')).toBeUndefined()
})
