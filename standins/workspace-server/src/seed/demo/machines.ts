/*
 * Gives the workspace a varied set of machines, each with its programs as separate runtimes. For
 * each machine in the list, runtimes that already carry its daemon id get new details, and then
 * one runtime per program is inserted. Online state and the time last seen both derive from how
 * long the machine has been silent. Custom profiles come last, and one of them gets a runtime of
 * its own on the machine `linux`. Daemon ids are the only tie between runtimes of one machine, so
 * they must match those in the store.
 */
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { insert } from '../../engine/write.ts'
import { LATEST_TOOL, profiles } from '../../families/runtime-work.ts'
import { runtimes } from '../../families/runtimes.ts'
import type { Cast } from './cast.ts'
import type { PersonKey } from './people.ts'

const day = 86_400_000

interface Program {
  provider: string
  name: string
  version: string
  /**
   * Without a value the runtime is public.
   */
  visibility?: AgentRuntime['visibility']
  /**
   * Becomes a list of actor ids. When it is empty, the runtime gets no `shared_with` at all.
   */
  sharedWith?: PersonKey[]
  /** The machine is online, but this program is not running. */
  isStopped?: boolean
}

interface Machine {
  /**
   * Compared with `daemon_id` of the stored runtimes and written to the new ones.
   */
  daemonId: string
  owner: PersonKey
  /**
   * Appears in the names and the device information of the runtimes, such as "OpenCode
   * (build-02)".
   */
  host: string
  system: string
  tool: string
  /** The number of days since the machine was last online. */
  silentFor?: number
  /**
   * May be empty, as for `shelf`: then only runtimes that exist already are updated and none is
   * added.
   */
  programs: Program[]
}

const machines: Machine[] = [
  {
    daemonId: 'mac',
    owner: 'mira',
    host: 'mac-mini.local',
    system: 'darwin-arm64',
    tool: LATEST_TOOL,
    programs: [
      { provider: 'claude', name: 'Claude', version: '2.1.4' },
      { provider: 'codex', name: 'Codex', version: '0.98.0', visibility: 'private', sharedWith: ['ana', 'tomas'] },
    ],
  },
  {
    daemonId: 'linux',
    owner: 'mira',
    host: 'build-02',
    system: 'linux-amd64',
    tool: 'v1.8.2',
    programs: [{ provider: 'opencode', name: 'OpenCode', version: '1.2.9' }],
  },
  {
    daemonId: 'shelf',
    owner: 'mira',
    host: 'anas-laptop',
    system: 'darwin-amd64',
    tool: 'v1.7.0',
    silentFor: 3,
    programs: [],
  },
  {
    daemonId: 'tomas-desk',
    owner: 'tomas',
    host: 'tomas-desk',
    system: 'linux-arm64',
    tool: 'v1.9.0-14-g3fa9c1b',
    programs: [
      { provider: 'claude', name: 'Claude', version: '2.0.31' },
      { provider: 'copilot', name: 'Copilot', version: '1.7.0', visibility: 'private' },
    ],
  },
  {
    daemonId: 'jonas-tablet',
    owner: 'jonas',
    host: 'jonas-tablet',
    system: 'windows-amd64',
    tool: 'v1.5.0',
    silentFor: 41,
    programs: [{ provider: 'codex', name: 'Codex', version: '0.61.0' }],
  },
  {
    daemonId: 'tower',
    owner: 'mira',
    host: 'tower',
    system: 'linux-amd64',
    tool: LATEST_TOOL,
    programs: [
      { provider: 'claude', name: 'Claude', version: '2.1.4' },
      { provider: 'codex', name: 'Codex', version: '0.98.0' },
      { provider: 'copilot', name: 'Copilot', version: '1.7.0' },
      { provider: 'cursor', name: 'Cursor', version: '1.4.2', isStopped: true },
      { provider: 'kimi', name: 'Kimi', version: '0.9.1' },
      { provider: 'openclaw', name: 'OpenClaw', version: '3.2.0' },
      { provider: 'qwen', name: 'Qwen', version: '0.6.0' },
      { provider: 'zcode', name: 'ZCode', version: '1.0.3' },
    ],
  },
]

/** Adds more runtimes of several users, so that machines have more than one. Agents still use the practice program. */
export function addMachines(cast: Cast, now: Date): void {
  const { store, workspace } = cast.as('mira')
  // Read once before the loop, so the updates below touch only runtimes that existed beforehand
  // and not the ones that this function inserts.
  const held = runtimes.list(store, { workspaceId: workspace.id })
  for (const { daemonId, owner, host, system, tool, silentFor = 0, programs } of machines) {
    // Can be empty for a machine that the store doesn't know yet. Its programs are inserted all
    // the same, but without a custom name.
    const named = held.filter(({ daemon_id }) => daemon_id === daemonId)
    // A machine that isn't silent was last seen at `now`. With `silentFor: 3` it is exactly 72
    // hours earlier.
    const last_seen_at = new Date(now.getTime() - silentFor * day).toISOString()
    // The spread keeps the remaining fields, including the status, while `metadata` is replaced as
    // a whole.
    for (const runtime of named)
      runtimes.update(
        store,
        { ...runtime, device_info: `${host} · ${system}`, metadata: { cli_version: tool }, last_seen_at },
        runtime,
      )
    // A program is online only if its machine isn't silent and it isn't stopped itself. Cursor on
    // `tower` is therefore offline although it shares the machine's fresh `last_seen_at`, and
    // Codex on `jonas-tablet` is offline because of the 41 days. The custom name is taken over
    // from the first existing runtime, so that all runtimes of the machine show the same one.
    for (const { provider, name, version, visibility = 'public', sharedWith = [], isStopped = false } of programs)
      insert({ store }, runtimes, {
        workspace_id: workspace.id,
        owner_id: cast.actor(owner).id,
        daemon_id: daemonId,
        name: `${name} (${host})`,
        ...(named[0]?.custom_name && { custom_name: named[0].custom_name }),
        provider,
        runtime_mode: 'local',
        status: silentFor > 0 || isStopped ? 'offline' : 'online',
        visibility,
        ...(sharedWith.length > 0 && { shared_with: sharedWith.map((key) => cast.actor(key).id) }),
        device_info: `${host} · ${system} · ${provider} ${version}`,
        metadata: { cli_version: tool, version },
        launch_header: `${provider} --print`,
        last_seen_at,
      })
  }
  addProfiles(cast)
}

/** Adds custom runtimes in each state: active, waiting for its machine, and disabled. */
function addProfiles(cast: Cast) {
  const { store, workspace } = cast.as('mira')
  // Shared by the profiles and the runtime below, so that they have the same workspace and owner.
  const place = { workspace_id: workspace.id, owner_id: cast.actor('mira').id }
  // Inserts a profile for the machine `linux`. `more` is spread last and can therefore override
  // the defaults, as the other two profiles do with `protocol_family` and `enabled`.
  const profile = (display_name: string, command_name: string, fixed_args: string[], more: object) =>
    insert({ store }, profiles, {
      ...place,
      display_name,
      command_name,
      fixed_args,
      protocol_family: 'claude',
      daemon_id: 'linux',
      enabled: true,
      ...more,
    })
  const { id } = profile('Careful reviewer', 'review-agent', ['--effort', 'high', '--note', 'no rush'], {
    description: 'Reads twice, writes once.',
  })
  // Ties a running runtime to the profile through `profile_id`, which is what makes this profile
  // the active one. Host, system and tool version repeat the entry `linux` in `machines` and have
  // to change together with it.
  insert({ store }, runtimes, {
    ...place,
    daemon_id: 'linux',
    name: 'Careful reviewer (build-02)',
    custom_name: 'build-02',
    provider: 'claude',
    profile_id: id,
    runtime_mode: 'local',
    status: 'online',
    visibility: 'public',
    device_info: 'build-02 · linux-amd64',
    metadata: { cli_version: 'v1.8.2' },
    last_seen_at: store.now(),
  })
  // Enabled, but no runtime refers to it, so it is still waiting for its machine.
  profile('Night shift', 'night-agent', [], { protocol_family: 'codex' })
  profile('Old wrapper', '/opt/agents/wrap', ['--legacy'], { enabled: false })
}
