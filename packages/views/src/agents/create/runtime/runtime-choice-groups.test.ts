/*
 * Checks how runtimes become choices: the grouping by machine, the shortened preview, the hosted
 * service's state and the search. The grouping and search tests build their machines with the real
 * `buildRuntimeMachines`, so they depend on its sections and titles as well.
 */
import { buildRuntimeMachines } from '@quorvel/core/runtimes/runtime-machines.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { expect, it } from 'vitest'
import {
  buildRuntimeChoiceGroups,
  filterDevice,
  harnessOption,
  previewOptions,
  qoderChoiceState,
} from './runtime-choice-groups.ts'

/**
 * By default an online runtime of mira's on the local machine 'desk'. The overrides come last, so
 * they win.
 */
const runtime = (id: string, fields: Partial<AgentRuntime> = {}): AgentRuntime => ({
  id,
  name: `${id} (desk)`,
  provider: id,
  runtime_mode: 'local',
  status: 'online',
  daemon_id: 'desk',
  owner_id: 'mira',
  ...fields,
})
/**
 * Public, so that the runtimes are usable whatever their owner. `as const` keeps the literal types
 * that the runtime's fields need.
 */
const cloud = { runtime_mode: 'cloud', daemon_id: null, visibility: 'public' } as const
const groupsOf = (runtimes: AgentRuntime[]) =>
  buildRuntimeChoiceGroups(
    buildRuntimeMachines(runtimes, { now: 0, localDaemonId: 'desk', currentUserId: 'mira' }),
    'mira',
  )

it('groups what the person may use, and only counts the machines where that is nothing', () => {
  const groups = groupsOf([
    runtime('zcode'),
    runtime('claude'),
    runtime('shared', { daemon_id: 'lab', owner_id: 'ana', visibility: 'public' }),
    runtime('private', { daemon_id: 'lab', owner_id: 'ana', visibility: 'private' }),
    runtime('other', { daemon_id: 'closed', owner_id: 'ana', visibility: 'private' }),
    runtime('kimi', cloud),
    runtime('q1', { ...cloud, provider: 'qoder_cloud', status: 'offline' }),
    runtime('q2', { ...cloud, provider: 'qoder_cloud' }),
  ])
  // The input has zcode first, so this order proves the sorting by label.
  expect(groups.local?.harnesses.map(({ label }) => label)).toEqual(['claude', 'zcode'])
  expect(groups.remotes.map(({ harnesses }) => harnesses.map(({ label }) => label))).toEqual([['shared']])
  // Only 'closed' counts. The machine 'lab' also has a private runtime, but its shared one keeps
  // it in the list.
  expect(groups.hiddenRemoteCount).toBe(1)
  expect(groups.cloud.map(({ label }) => label)).toEqual(['Kimi'])
  // q1 comes first but is offline, so the online q2 wins.
  expect(groups.qoderRuntime?.id).toBe('q2')
})

const eight = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'].map((id) => harnessOption(runtime(id), 'desk'))
const ids = (options: readonly { runtime: AgentRuntime }[]) => options.map(({ runtime: { id } }) => id).join('')

it.each([
  { listed: 7, selected: null, shown: 'abcdefg', hidden: '' },
  { listed: 8, selected: null, shown: 'abcdef', hidden: 'gh' },
  { listed: 8, selected: 'h', shown: 'abcdeh', hidden: 'fg' },
  { listed: 8, selected: 'b', shown: 'abcdef', hidden: 'gh' },
])('shows $shown of $listed runtimes when $selected is selected', ({ listed, selected, shown, hidden }) => {
  // With a limit of 6, seven options all fit, since hiding a single one isn't worthwhile. Of
  // eight, six are shown. The selected h lies beyond the limit and takes the sixth place, which
  // pushes f to the hidden ones, while b is visible anyway.
  const preview = previewOptions(eight.slice(0, listed), selected, 6)
  expect([ids(preview.shown), ids(preview.hidden)]).toEqual([shown, hidden])
})

it.each([
  [{ configured: false, available: true }, false, 'not_configured'],
  [{ configured: false, available: false }, false, null],
  [{ enabled: false }, true, 'stopped'],
  [{ status: 'error' }, true, 'error'],
  [{ status: 'online' }, false, 'starting'],
  [{ status: 'online' }, true, 'ready'],
])('reads the hosted agents from %j', (fields, isOnline, state) => {
  // Each row changes only the fields that matter to it.
  const connection = { configured: true, available: true, enabled: true, status: '', ...fields }
  expect(qoderChoiceState(connection, isOnline)).toBe(state)
})

it('finds a machine by its title, with all its runtimes, or by one of them', () => {
  const { local } = groupsOf([runtime('claude'), runtime('codex')])
  // Spaces and case are ignored, and the title counts as a match for each runtime on the machine,
  // so both remain.
  expect(filterDevice(local!, ' DESK ')?.harnesses).toHaveLength(2)
  expect(filterDevice(local!, 'cod')?.harnesses).toHaveLength(1)
  expect(filterDevice(local!, 'nothing')).toBeNull()
})
