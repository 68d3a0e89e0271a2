/*
 * Runs the command-line parser, the runtime catalog, the pending-runtime helpers and the workload
 * index on plain objects. One `profile` factory supplies the runtime profiles, so a case states
 * just the fields that matter to it. The pending-runtime cases feed one step into the next:
 * profiles become entries, entries become placeholder runtimes, and a placeholder with a new id
 * and metadata then plays the registered runtime.
 */
import { describe, expect, it } from 'vitest'
import type { RuntimeProfile } from '../api/endpoints/runtimes.ts'
import type { Agent } from '../types/agent.ts'
import { formatCommandLine, parseCommandLine } from './command-line.ts'
import {
  customRuntimeRegistrationFailure,
  isDisabledCustomRuntime,
  isPendingCustomRuntimeWarning,
  pendingProfileEntry,
  pendingRuntimeCommandName,
  pendingRuntimesForProfiles,
  unassignedPendingRuntimes,
} from './pending-runtimes.ts'
import { buildRuntimeCatalog, RUNTIME_TYPES } from './runtime-profiles.ts'
import { buildWorkloadIndex } from './runtime-workload.ts'

/**
 * The spread comes last, so a case can override any default. Profiles that leave `updated_at`
 * alone tie on it, which the sorting test relies on.
 */
const profile = (fields: Partial<RuntimeProfile> = {}): RuntimeProfile => ({
  id: 'p1',
  workspace_id: 'ws',
  display_name: 'Mine',
  command_name: 'my-agent',
  fixed_args: [],
  protocol_family: 'codex',
  daemon_id: 'd1',
  enabled: true,
  created_by: 'ann',
  created_at: '2026-01-01T00:00:00Z',
  updated_at: '2026-01-01T00:00:00Z',
  ...fields,
})

describe('a command line', () => {
  it.each([
    ['my-agent --mode fast', ['my-agent', '--mode', 'fast']],
    ['  my-agent\t--x\n\u3000--y ', ['my-agent', '--x', '--y']],
    [`run "two words" 'x y'`, ['run', 'two words', 'x y']],
    [`a'b c'd"e f"`, ['ab cde f']],
    [`run '' x`, ['run', '', 'x']],
    [String.raw`"/opt/my tools/agent" a\ b`, ['/opt/my tools/agent', 'a b']],
    [String.raw`echo '$HOME' \$HOME '\`' "a\"b" 'a\b'`, ['echo', '$HOME', '$HOME', '\\`', 'a"b', 'a\\b']],
    [String.raw`dir\sub dir\\sub 'a\'`, ['dirsub', 'dir\\sub', 'a\\']],
    [String.raw`run "a|b" 'c;d' e\&f`, ['run', 'a|b', 'c;d', 'e&f']],
  ])('%j holds the words %j', (line, [commandName = '', ...fixedArgs]) => {
    // The first word is the command and the rest are its arguments. A quoted empty word counts as
    // an argument, so `run '' x` has the arguments `''` and `x`.
    expect(parseCommandLine(line)).toEqual({ ok: true, commandName, fixedArgs })
    // The formatter may choose other quotes than the input had, so the round trip compares the
    // parsed words, not the text.
    expect(parseCommandLine(formatCommandLine(commandName, fixedArgs))).toEqual({ ok: true, commandName, fixedArgs })
  })

  // A command that is blank counts as empty even when it is quoted. Where two problems meet, the
  // earlier one is reported: `$a 'b` fails on the expansion, not on its open quote. A backslash
  // followed by nothing but spaces still counts as trailing.
  it.each([
    [' \t ', 'empty'],
    [`' ' x`, 'empty'],
    [`"" x`, 'empty'],
    ['echo $HOME', 'shell_expansion'],
    ['echo "$HOME"', 'shell_expansion'],
    [`$a 'b`, 'shell_expansion'],
    ['echo "`date`"', 'shell_syntax'],
    ['a | b', 'shell_syntax'],
    ['a > b', 'shell_syntax'],
    ['run x \\   ', 'trailing_escape'],
    ['run "abc\\', 'trailing_escape'],
    [`run 'abc`, 'unclosed_quote'],
  ])('%j is refused: %s', (line, error) => expect(parseCommandLine(line)).toEqual({ ok: false, error }))
})

// `late` leads through its February change. `alpha` and `beta` share the default date, so the name
// decides. The date of `unreadable` counts as time 0, which puts it behind them, and `off` comes
// last although it has the newest change, because it is disabled.
it('offers profiles in use first, then those changed last, then by name', () => {
  const profiles = [
    profile({ id: 'off', enabled: false, updated_at: '2026-03-01T00:00:00Z' }),
    profile({ id: 'beta', display_name: 'beta' }),
    profile({ id: 'alpha', display_name: 'Alpha' }),
    profile({ id: 'unreadable', updated_at: 'soon' }),
    profile({ id: 'late', updated_at: '2026-02-01T00:00:00Z' }),
  ]
  const { customs, builtins } = buildRuntimeCatalog(profiles)
  expect(customs.map(({ id }) => id)).toEqual(['late', 'alpha', 'beta', 'unreadable', 'off'])
  expect(builtins.map(({ id }) => id)).toEqual(RUNTIME_TYPES.map((type) => `builtin:${type}`))
})

describe('a custom runtime that its machine has yet to register', () => {
  const entries = [
    profile(),
    profile({ id: 'elsewhere', daemon_id: 'd2' }),
    profile({ id: 'unbound', daemon_id: null }),
  ].map(pendingProfileEntry)
  // The blank local name is passed over for the fallback, hence "Mine (Desk)" below.
  const machine = { localDaemonId: 'd1', localMachineName: ' ', fallbackMachineName: 'Desk' }

  it('stands beside the registered runtimes of its machine', () => {
    // Of the three entries just the one bound to `d1` yields a runtime; the others name another
    // machine or none.
    const [pending, ...others] = pendingRuntimesForProfiles(entries, [], machine)
    expect(others).toEqual([])
    expect(pending).toMatchObject({ name: 'Mine (Desk)', daemon_id: 'd1', owner_id: 'ann', status: 'offline' })
    expect(pendingRuntimeCommandName(pending!)).toBe('my-agent')
    // The new `metadata` replaces the placeholder's entirely, so the runtime has to be matched to
    // its profile by fields outside it. Once matched, the profile gets no second row.
    const registered = [{ ...pending!, id: 'r1', metadata: { registration_error: 'my-agent: not found' } }]
    expect(pendingRuntimesForProfiles(entries, registered, machine)).toEqual(registered)
    expect(customRuntimeRegistrationFailure(registered[0]!)).toBe('my-agent: not found')
    // Without a local machine id there is no placeholder, not even for the entry whose `daemon_id`
    // is null as well.
    expect(pendingRuntimesForProfiles(entries, [], { ...machine, localDaemonId: null })).toEqual([])
  })

  it('warns when it has waited too long', () => {
    // Both profiles name `d1`, yet the result has no machine, and the disabled profile is
    // included.
    const [waiting, broken] = unassignedPendingRuntimes([profile(), profile({ created_at: '?', enabled: false })])
    expect([waiting!.name, waiting!.daemon_id]).toEqual(['Mine (Unassigned)', null])
    const created = Date.parse('2026-01-01T00:00:00Z')
    // The current time is an argument, so the test needs no fake clock. One minute after creation
    // is too early for a warning and sixty are enough.
    expect([1, 60].map((minutes) => isPendingCustomRuntimeWarning(waiting!, created + minutes * 60_000))).toEqual([
      false,
      true,
    ])
    // An unreadable creation time warns at once.
    expect(isPendingCustomRuntimeWarning(broken!, created)).toBe(true)
    expect([waiting!, broken!].map(isDisabledCustomRuntime)).toEqual([false, true])
    // A numeric `pending_since` never leads to a warning here, even with the clock moved on to
    // about 2082.
    expect(isPendingCustomRuntimeWarning({ metadata: { ...waiting!.metadata, pending_since: 5 } }, created * 2)).toBe(
      false,
    )
  })
})

it('counts runs on the runtime that their agent is bound to', () => {
  const agents: Agent[] = [
    { id: 'a', runtime_id: 'r1' },
    { id: 'b', runtime_id: 'r1', archived_at: '2026-01-01' },
    { id: 'c', runtime_id: '' },
  ].map((fields) => ({ workspace_id: 'ws', name: '', ...fields }))
  // One run is running, and two queued plus one dispatched make three queued. The last two
  // statuses are in neither count.
  const runs = (['running', 'queued', 'queued', 'dispatched', 'deferred', 'waiting_local_directory'] as const).map(
    (status) => ({ agent_id: 'a', status }),
  )
  // Agent `b` is archived and `c` has no runtime, so their running tasks are dropped and no entry
  // appears for an empty runtime id.
  const index = buildWorkloadIndex(agents, [
    ...runs,
    { agent_id: 'b', status: 'running' },
    { agent_id: 'c', status: 'running' },
  ])
  expect([...index]).toEqual([['r1', { agentIds: ['a'], runningCount: 1, queuedCount: 3 }]])
})
