/*
 * Checks how runtimes are grouped into machines, then titled, sorted, searched and labelled, by
 * comparing the results for small made-up lists. Each runtime comes from one factory whose
 * defaults describe an online local runtime of daemon `d1`, so a case spells out just the fields
 * it depends on. The lists go through `buildRuntimeMachines` with a fixed clock, and the machines
 * that come out are compared whole or in part. Runtimes that keep the default daemon id and mode
 * therefore land on the same machine.
 */
import { describe, expect, it } from 'vitest'
import type { AgentRuntime } from '../types/runtime.ts'
import {
  buildRuntimeMachines,
  filterRuntimeMachines,
  type RuntimeMachine,
  type RuntimeMachineOptions,
} from './runtime-machines.ts'
import { runtimeDisplayLabel, runtimeDisplayName, runtimeRowLabel } from './runtime-labels.ts'

const NOW = Date.parse('2026-02-01T12:00:00Z')
const ago = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString()

/**
 * Shared by all tests in the file, so an id depends on how many runtimes were made before. Read it
 * from the object instead of writing it out.
 */
let made = 0
const runtime = (fields: Partial<AgentRuntime> = {}): AgentRuntime => ({
  id: `runtime-${(made += 1)}`,
  name: 'Codex',
  provider: 'codex',
  runtime_mode: 'local',
  status: 'online',
  daemon_id: 'd1',
  last_seen_at: ago(0),
  ...fields,
})
/**
 * The fixed `now` keeps health independent of the real clock, since it is derived from the time
 * since last contact.
 */
const build = (runtimes: AgentRuntime[], options: Partial<RuntimeMachineOptions> = {}) =>
  buildRuntimeMachines(runtimes, { now: NOW, ...options })
/**
 * Fails on zero or several machines, which also proves that runtimes were merged and no
 * placeholder was added.
 */
const only = (machines: RuntimeMachine[]): RuntimeMachine => {
  expect(machines).toHaveLength(1)
  return machines[0]!
}

it('groups runtimes by their daemon, and hosted ones by their provider', () => {
  const machines = build([
    runtime({ daemon_id: 'd2', name: 'Codex (Shelf)' }),
    runtime({ name: 'Codex (Desk)' }),
    runtime({ name: 'Claude (Desk)', provider: 'claude' }),
    runtime({ daemon_id: null, runtime_mode: 'cloud', provider: 'qoder_cloud', name: 'Qoder' }),
    runtime({ daemon_id: null, runtime_mode: 'cloud' }),
  ])
  // Neither local machine is this computer, so both are remote and the one with more online
  // runtimes leads: `d1` has two, `d2` one. The hosted ones tie at one and fall back to title
  // order.
  expect(machines.map(({ id, title, providerNames }) => [id, title, providerNames.join()])).toEqual([
    ['local:d1', 'Desk', 'claude,codex'],
    ['local:d2', 'Shelf', 'codex'],
    ['cloud:codex', 'Codex cloud', 'codex'],
    ['cloud:qoder_cloud', 'Qoder_cloud cloud', 'qoder_cloud'],
  ])
})

describe('this computer', () => {
  it.each([
    { when: 'its daemon id matches', daemon_id: 'here', owner_id: 'bob', isCurrent: true },
    { when: 'name and owner match', name: 'Codex (ANNS-MAC)', owner_id: 'ann', isCurrent: true },
    { when: 'the daemon id is its name', daemon_id: 'Anns-Mac', owner_id: 'ann', isCurrent: true },
    { when: 'a computer of somebody else has its name', daemon_id: 'anns-mac', owner_id: 'bob', isCurrent: false },
    {
      when: 'the machine is hosted',
      name: 'Codex (anns-mac)',
      owner_id: 'ann',
      runtime_mode: 'cloud',
      isCurrent: false,
    },
  ] as const)('is a machine when $when: $isCurrent', ({ when: _, isCurrent, ...fields }) => {
    const options = { localDaemonId: 'here', localMachineName: 'anns-mac', currentUserId: 'ann' }
    // The `there` machine has no owner and another name, so it never matches. It shows that the
    // matching machine moves to the front although it was passed second.
    const machines = build([runtime({ name: 'Codex (Zoo)', daemon_id: 'there' }), runtime(fields)], {
      ...options,
      ensureLocalMachine: true,
    })
    expect(machines[0]).toMatchObject({ section: 'local', isCurrent: true })
    // Without a match, a placeholder with no runtimes is added and sorts first, hence the leading
    // 0.
    expect(machines.map(({ runtimes }) => runtimes.length)).toEqual(isCurrent ? [1, 1] : [0, 1, 1])
  })

  it('has a placeholder until its daemon has registered, under the id that it will have', () => {
    expect(build([])).toEqual([])
    expect(only(build([], { ensureLocalMachine: true }))).toMatchObject({
      id: 'local:placeholder',
      title: 'This machine',
      health: 'offline',
    })
    const options = { ensureLocalMachine: true, localDaemonId: 'd1', localMachineName: 'Desk' }
    const placeholder = only(build([], options))
    expect(placeholder).toMatchObject({ title: 'Desk', runtimes: [] })
    // Machine ids are used in routes, so a route to the placeholder must still work once the
    // daemon has registered.
    expect(only(build([runtime()], options)).id).toBe(placeholder.id)
  })
})

// Ordered by precedence. A custom name wins even if just one runtime has it, and nested
// parentheses stay whole in the host name.
it.each<[string, Partial<AgentRuntime>[], string]>([
  ['the name it was given', [{ custom_name: 'Shelf', name: 'Codex (host)' }, { name: 'Claude (host)' }], 'Shelf'],
  ['the host in all names', [{ name: 'Codex (Mac (old))' }, { name: 'Claude (Mac (old))' }], 'Mac (old)'],
  ['the host in its description', [{ device_info: 'linux-amd64 · codex 1.2.3 · build-7' }], 'build-7'],
  ['a short form of a random id', [{ daemon_id: '0b6f2a1c-94d0-4a77-9a52-0a3f6c1b2d3e' }], '0b6f2a1c'],
  ['nothing', [{ daemon_id: null }], 'Unknown machine'],
])('titles a machine by %s', (_by, runtimes, title) => expect(only(build(runtimes.map(runtime))).title).toBe(title))

it.each([
  ['desk · darwin-arm64 · codex 0.46.0', 'arm64 macOS', 'macOS (arm64)'],
  ['Codex 1.2.3 · Linux-AMD64', 'x86_64 Linux', 'Linux (x86_64)'],
  ['desk', null, 'd1'],
  ['Windows 10.0.22631', 'Windows 10.0.22631', 'Windows 10.0.22631'],
  [' ', null, 'd1'],
])('describes the device %j as %j', (device_info, deviceSummary, subtitle) =>
  expect(only(build([runtime({ name: 'Codex (desk)', device_info })]))).toMatchObject({ deviceSummary, subtitle }),
)

it('adds up health, workload and versions of its runtimes', () => {
  // Two minutes of silence is under the five-minute limit, so this one is `recently_lost`. Thirty
  // days exceeds a week, and the worse state wins while nothing is online.
  const lost = { status: 'offline', last_seen_at: ago(2), metadata: { cli_version: '2.0.0' } } as const
  const gone = { status: 'offline', last_seen_at: ago(60 * 24 * 30) } as const
  expect(only(build([runtime(gone), runtime(lost)]))).toMatchObject({
    health: 'long_offline',
    onlineCount: 0,
    issueCount: 2,
    cliVersion: '2.0.0',
    lastSeenAt: ago(2),
  })
  // Last seen nine minutes ago, so earlier than `lost`, yet its version wins because offline
  // runtimes are ignored once one is online. The blank `launched_by` counts as missing.
  const online = runtime({ last_seen_at: ago(9), metadata: { cli_version: ' 1.9.0 ', launched_by: ' ' } })
  const workloadByRuntimeId = new Map([[online.id, { runningCount: 2, queuedCount: 1 }]])
  expect(only(build([runtime(gone), runtime(lost), online], { workloadByRuntimeId }))).toMatchObject({
    health: 'online',
    onlineCount: 1,
    issueCount: 2,
    runningCount: 2,
    queuedCount: 1,
    cliVersion: '1.9.0',
    launchedBy: null,
  })
})

it('finds machines by what runs on them', () => {
  const machines = build([
    runtime({ daemon_id: 'a', name: 'Codex (Alpha)', custom_name: 'Basement' }),
    runtime({ daemon_id: 'b', name: 'Claude (Beta)', provider: 'claude', status: 'offline' }),
  ])
  const found = (query: string, filter: 'all' | 'online' | 'issues' = 'all') =>
    filterRuntimeMachines(machines, query, filter).map(({ title }) => title)
  // The custom name replaces Alpha as the title, but the host remains searchable through the
  // runtime's name.
  expect([found(' CODEX '), found('basement'), found('alpha')]).toEqual([['Basement'], ['Basement'], ['Basement']])
  // The last search is empty because query and filter must both match: Basement runs Codex without
  // issues, and Beta has an issue but runs Claude.
  expect([found('', 'online'), found('', 'issues'), found('codex', 'issues')]).toEqual([['Basement'], ['Beta'], []])
})

// A row keeps "(beta)" because it differs from the machine's title. With a custom name the host is
// dropped although it differs too. A name with no program before the parentheses falls back to the
// provider in rows.
it.each<[Partial<AgentRuntime>, string, string[]]>([
  [{ name: 'Codex (host)' }, 'host', ['Codex (host)', 'Codex', 'Codex']],
  [{ name: 'Codex (host)', custom_name: ' Shelf ' }, 'Shelf', ['Codex (Shelf)', 'Codex', 'Codex']],
  [{ name: 'Codex (beta)' }, 'host', ['Codex (beta)', 'Codex', 'Codex (beta)']],
  [{ name: 'Codex (Mac (2))' }, '', ['Codex (Mac (2))', 'Codex', 'Codex']],
  [{ name: '(host)' }, 'host', ['(host)', '(host)', 'codex']],
])('labels %j on the machine %j', (fields, machineTitle, labels) => {
  const one = runtime(fields)
  expect([runtimeDisplayLabel(one), runtimeDisplayName(one), runtimeRowLabel(one, machineTitle)]).toEqual(labels)
})
