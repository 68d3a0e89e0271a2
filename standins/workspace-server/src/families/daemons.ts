import type { UserCall } from '../engine/call.ts'
import { optional, readFields, text } from '../engine/fields.ts'
import { memberships, workspaces } from '../engine/people.ts'
import { records, type Stored } from '../engine/records.ts'
import { signedIn } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { change, insert } from '../engine/write.ts'
import { interruptRuns } from '../runs/practice.ts'
import { ringDue } from '../schedules/alarms.ts'
import { countActiveRuns, profiles, updates } from './runtime-work.ts'
import { runtimes, type StoredRuntime } from './runtimes.ts'

/**
 * The background program on a user's machine. It registers when it starts, sends heartbeats while it runs, and leaves
 * when it stops. This server simulates the runs on its runtimes, so the response to a heartbeat contains their number.
 */
interface Daemon extends Stored {
  owner_id: string
  daemon_id: string
  /** When its runtimes go offline if no heartbeat arrives. */
  due_at?: string
  /** The workspaces that it received when it registered. */
  workspace_ids?: string[]
}
const daemons = records<Daemon>('daemon')

const patience = 15_000

const daemonIn = ({ store, user, body }: UserCall): { held: Daemon | undefined; id: string } => {
  const { daemon_id: id } = readFields({ daemon_id: text(1, 200) }, { daemon_id: body['daemon_id'] }, true) as {
    daemon_id: string
  }
  return { id, held: daemons.list(store, { ownerId: user.id }).find(({ daemon_id }) => daemon_id === id) }
}

const runtimesOf = (store: Store, { daemon_id, owner_id }: Pick<Daemon, 'daemon_id' | 'owner_id'>): StoredRuntime[] =>
  runtimes.list(store, { ownerId: owner_id }).filter((runtime) => runtime.daemon_id === daemon_id)

function setStatus(store: Store, runtime: StoredRuntime, fields: Partial<StoredRuntime>) {
  change({ store }, runtimes, runtime.id, {
    fields: () => ({ ...fields, last_seen_at: store.now() }),
    announce: ({ daemon_id, workspace_id: workspaceId }) => [
      { type: 'daemon:register', payload: { daemon_id }, workspaceId },
    ],
  })
}

function goOffline(store: Store, daemon: Daemon) {
  const online = runtimesOf(store, daemon).filter(({ status }) => status === 'online')
  for (const runtime of online) setStatus(store, runtime, { status: 'offline' })
  interruptRuns(
    store,
    online.map(({ id }) => id),
  )
}

function stayAwake(store: Store, daemon: Daemon) {
  const due_at = new Date(Date.parse(store.now()) + patience).toISOString()
  change({ store }, daemons, daemon.id, { fields: () => ({ due_at }) })
}

const registration = { runtime_mode: 'local', status: 'offline', visibility: 'public' } as const

/** The custom runtimes for a machine, in all workspaces of its owner. */
const profilesOf = (store: Store, { daemon_id, owner_id }: Daemon) =>
  memberships
    .list(store, { ownerId: owner_id })
    .flatMap(({ workspace_id }) => profiles.list(store, { workspaceId: workspace_id }))
    .filter((profile) => profile.daemon_id === daemon_id && profile.enabled)

/** Stores the machine's reports about the commands of its custom runtimes. An empty text means that the command works. */
function takeReports(call: UserCall, daemon: Daemon) {
  const { store } = call
  const reports = (call.body['profiles'] ?? {}) as Record<string, unknown>
  for (const { id, workspace_id, display_name, protocol_family } of profilesOf(store, daemon)) {
    const problem = reports[id]
    if (typeof problem !== 'string') continue
    const runtime =
      runtimesOf(store, daemon).find(({ profile_id }) => profile_id === id) ??
      insert<StoredRuntime>({ store }, runtimes, {
        ...registration,
        workspace_id,
        owner_id: daemon.owner_id,
        daemon_id: daemon.daemon_id,
        name: display_name,
        provider: protocol_family,
        profile_id: id,
      })
    setStatus(store, runtime, {
      status: problem ? 'offline' : 'online',
      metadata: problem ? { registration_error: problem, runtime_profile_registration_error: true } : {},
    })
  }
}

/** The workspaces for which the user's machine gets a runtime. Guests can't add machines. */
const servedWorkspaceIds = (store: Store, ownerId: string): string[] =>
  memberships.list(store, { ownerId }).flatMap(({ role, workspace_id }) => (role === 'guest' ? [] : workspace_id))

function register(call: UserCall) {
  const { store, user, body } = call
  const { device_name, cli_version } = readFields(
    { device_name: text(1, 200), cli_version: optional(text(0, 100)) },
    { device_name: body['device_name'], cli_version: body['cli_version'] },
    true,
  ) as { device_name: string; cli_version?: string }
  return store.commit(() => {
    const { id: daemon_id, held } = daemonIn(call)
    const daemon = held ?? insert<Daemon>({ store }, daemons, { owner_id: user.id, daemon_id })
    stayAwake(store, daemon)
    const registered = runtimesOf(store, daemon)
    const workspace_ids = servedWorkspaceIds(store, user.id)
    change({ store }, daemons, daemon.id, { fields: () => ({ workspace_ids }) })
    for (const workspace_id of workspace_ids) {
      const current =
        registered.find((known) => known.workspace_id === workspace_id && !known.profile_id) ??
        insert<StoredRuntime>({ store }, runtimes, {
          ...registration,
          workspace_id,
          owner_id: user.id,
          daemon_id,
          name: 'Practice runtime',
          provider: 'practice',
        })
      setStatus(store, current, {
        status: 'online',
        device_info: device_name,
        metadata: { cli_version, capabilities: ['local-worktree-v1'] },
      })
    }
    return {
      workspaces: workspace_ids.map((id) => ({ id, name: workspaces.find(store, id)?.name ?? '' })),
      ...newsFor(store, daemon),
    }
  })
}

function newsFor(store: Store, daemon: Daemon) {
  const own = runtimesOf(store, daemon)
  return {
    active_task_count: countActiveRuns(store, own),
    agents: own.map(({ provider }) => provider),
    /** The daemon checks whether these commands are installed. */
    profiles: profilesOf(store, daemon).map(({ id, command_name }) => ({ id, command_name })),
    updates: own.flatMap(({ id }) =>
      updates
        .list(store, { parentId: id })
        .filter(({ cancelled }) => !cancelled)
        .map(({ id: updateId, target_version }) => ({ id: updateId, target_version })),
    ),
  }
}

export const daemonRoutes = [
  signedIn('POST /api/daemon/register', register),
  signedIn('POST /api/daemon/heartbeat', (call) => {
    const { held } = daemonIn(call)
    // Makes the daemon register again if it was offline, or if its owner has joined or created a workspace.
    const isUpToDate = servedWorkspaceIds(call.store, call.user.id).every((id) => held?.workspace_ids?.includes(id))
    if (!held?.due_at || !isUpToDate) return { registered: false }
    stayAwake(call.store, held)
    takeReports(call, held)
    return { registered: true, ...newsFor(call.store, held) }
  }),
  signedIn('POST /api/daemon/leave', (call) => {
    const { held } = daemonIn(call)
    if (!held) return
    call.store.commit(() => {
      goOffline(call.store, held)
      change(call, daemons, held.id, { fields: () => ({ due_at: undefined }) })
    })
  }),
]

/** Sets the runtimes of daemons without a recent heartbeat to offline. Returns the milliseconds until the next check. */
export const missSilentDaemons = (store: Store): number | undefined =>
  ringDue(store, daemons, (daemon) => goOffline(store, daemon))
