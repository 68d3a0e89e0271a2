/*
 * Handles changes to runtimes, their model lists, updates of the tool on a machine, and custom
 * runtime profiles. Steps that would take a runtime from agents work by a plan: a refusal lists
 * who is affected, the client sends that list back, and the change happens only if the list still
 * matches. Runtimes with the same daemon_id count as one machine, which matters for shared names
 * and for updates. No timer drives an update; its state is worked out from stored times and moves
 * on when somebody looks at it.
 */
import { modelsOf } from './runtime-models.ts'
import { findHere } from '../engine/find-here.ts'
import { ask, answerTo } from '../engine/jobs.ts'
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { anything, flag, list, oneOf, optional, readFields, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers, open } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { change, insert, remove } from '../engine/write.ts'
import { cancelRuns, openStates } from '../runs/task.ts'
import { agents, type StoredAgent } from './agents.ts'
import { rateLimitsOf } from './rate-limits.ts'
import { runtimes, type StoredRuntime } from './runtimes.ts'

/**
 * Gets the runtime that the request names. With changes set, the user must also own it or be at
 * least an admin. Some callers then demand the owner, which is stricter.
 */
function found(call: WorkspaceCall, changes = false): StoredRuntime {
  const runtime = findHere(call, runtimes)
  const manages = atLeast(call, 'admin') || runtime.owner_id === call.userId
  return changes && !manages ? forbidden('change this runtime') : runtime
}

/**
 * Archived and hidden agents are left out, so they don't block a deletion and don't appear in a
 * plan.
 */
const agentsOn = ({ store, workspace }: WorkspaceCall, { id }: StoredRuntime): StoredAgent[] =>
  agents
    .list(store, { workspaceId: workspace.id, archived: false })
    .filter((agent) => agent.runtime_id === id && !agent.is_hidden)

/**
 * Compares sorted copies, so order doesn't matter and the arguments stay as they are. Duplicates
 * do count: a list with the same id twice differs from a list with it once.
 */
const sameIds = (one: string[], other: string[]) => one.toSorted().join() === other.toSorted().join()

/**
 * Takes the runtime from an agent but keeps the agent, and announces the change under the agent's
 * id.
 */
function unbind(call: WorkspaceCall, agent: StoredAgent) {
  change(call, agents, agent.id, {
    fields: () => ({ runtime_id: undefined }),
    announce: ({ id }) => [{ type: 'agent:updated', payload: { agent_id: id } }],
  })
}

/**
 * Deletes a runtime. Its agents lose their machine, so the client sends the agents that it has shown. If others
 * were added since, the request fails.
 */
function deleteRuntime(call: WorkspaceCall, expected?: string[]) {
  call.store.commit(() => {
    const runtime = found(call, true)
    const bound = agentsOn(call, runtime)
    const active_agents = bound.map(({ id, name }) => ({ id, name }))
    // Without a list, the client has not confirmed anything, so a single agent is enough to
    // refuse. An empty list is different: it says that the client saw no agents, and is compared
    // below.
    if (!expected && bound.length > 0)
      refuse(409, 'Agents still use this runtime.', { code: 'runtime_has_active_agents', active_agents })
    // If the client has shown agents a and b, and c was added since, then 'a,b' doesn't equal
    // 'a,b,c' and nothing is deleted. An agent that has left meanwhile also makes the lists
    // differ. The answer holds the current agents, so that the client can ask again.
    if (
      expected &&
      !sameIds(
        expected,
        bound.map(({ id }) => id),
      )
    )
      refuse(409, 'The agents on this runtime have changed.', { code: 'runtime_delete_plan_changed', active_agents })
    // The agents are released before the runtime goes, so that none of them is left pointing to a
    // deleted record.
    for (const agent of bound) unbind(call, agent)
    remove(call, runtimes, runtime.id, {
      announce: ({ daemon_id }) => [{ type: 'daemon:register', payload: { daemon_id } }],
    })
  })
}

/** The latest version of the command-line tool that this server reports. */
export const LATEST_TOOL = 'v1.10.0'

const runtimeNews = ({ daemon_id }: StoredRuntime) => [{ type: 'daemon:register', payload: { daemon_id } }]

const ids = list(text(1))

/**
 * Returns the agents of other users, and their open runs, that lose the runtime if only its owner and these
 * members may use it.
 */
function lossesOf(call: WorkspaceCall, runtime: StoredRuntime, sharedWith: string[]) {
  // The owner is added here, so callers need not list them in sharedWith.
  const mayStay = new Set([runtime.owner_id, ...sharedWith])
  const leaving = agentsOn(call, runtime).filter(({ owner_id }) => !mayStay.has(owner_id))
  // The ids and states travel as JSON arrays in one parameter each, so the query stays the same
  // for any number of them. An empty list matches no runs. Runs are found by their agent, not by
  // their runtime.
  const running = call.store.db.all<{ id: string }>(
    `SELECT id FROM tasks WHERE agent_id IN (SELECT value FROM json_each(?)) AND status IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(leaving.map(({ id }) => id)), JSON.stringify(openStates)],
  )
  const taskIds = running.map(({ id }) => id)
  // The part that goes into a refusal. Both callers send it in the same format, so a client can
  // confirm with the ids from either.
  const plan = { nonowner_agents: leaving.map(({ id, name }) => ({ id, name })), active_task_ids: taskIds }
  return { leaving, taskIds, plan }
}

/**
 * Restricts a runtime to its owner and some members. The agents of everybody else are removed from it, and their
 * runs there end.
 */
function revokeAccess(call: WorkspaceCall) {
  const fields = { expected_nonowner_agent_ids: ids, expected_task_ids: ids, shared_with: ids }
  const expected = readFields(fields, call.body, true) as Record<keyof typeof fields, string[]>
  call.store.commit(() => {
    const runtime = found(call, true)
    // Admins pass the check before this one, but only the owner may decide who uses the runtime.
    if (runtime.owner_id !== call.userId) forbidden('change who may use this runtime')
    const { leaving, taskIds, plan } = lossesOf(call, runtime, expected.shared_with)
    const agentIds = leaving.map(({ id }) => id)
    // The losses are worked out again here, and both lists must match. A run that has merely ended
    // since the client saw the plan is enough to refuse, and the new plan goes back with the
    // error.
    if (!sameIds(expected.expected_nonowner_agent_ids, agentIds) || !sameIds(expected.expected_task_ids, taskIds))
      refuse(409, 'Agents or runs have come or gone meanwhile.', { code: 'runtime_access_plan_changed', ...plan })
    // The losses were collected before any change, so unbinding the agents can't shorten the list
    // of runs to cancel.
    for (const taskId of taskIds) cancelRuns(call, { taskId })
    for (const agent of leaving) unbind(call, agent)
    change(call, runtimes, runtime.id, {
      fields: () => ({ visibility: 'private' as const, shared_with: expected.shared_with }),
      announce: runtimeNews,
    })
  })
}

/**
 * If a restriction would take the runtime from agents, the request fails and lists them. The client must then
 * confirm their removal explicitly.
 */
function updateRuntime(call: WorkspaceCall) {
  // apply_to_machine is an instruction and not a property of the runtime, so it is split off
  // before the rest is stored.
  const { apply_to_machine, ...input } = readFields(
    {
      custom_name: optional(text(0, 100)),
      visibility: optional(oneOf('private', 'public')),
      shared_with: optional(ids),
      max_concurrent_tasks: optional(anything),
      apply_to_machine: optional(flag),
    },
    call.body,
    false,
  ) as Partial<StoredRuntime> & { apply_to_machine?: boolean }
  const cap = input.max_concurrent_tasks
  // The field is read without a check above, so that a wrong value gets this error code. 1 and 50
  // pass, 51 and 2.5 don't. Null passes too and is stored as it is.
  if (cap !== undefined && cap !== null && !(Number.isInteger(cap) && cap >= 1 && cap <= 50))
    refuse(400, 'The limit must be a whole number from 1 to 50.', { code: 'invalid_limit' })
  return call.store.commit(() => {
    const runtime = found(call, true)
    // Only a request that touches access needs the owner. An admin may still change the name or
    // the limit.
    if (input.visibility !== undefined || input.shared_with !== undefined) {
      if (runtime.owner_id !== call.userId) forbidden('change who may use this runtime')
      // Stored and new values are merged, because either field alone can take access away. If a
      // private runtime is shared with two members and the request lists only one, the visibility
      // stays private and the other member's agents would lose it.
      const next = { ...runtime, ...input }
      const { leaving, plan } = lossesOf(call, runtime, next.shared_with ?? [])
      if (next.visibility === 'private' && leaving.length > 0)
        refuse(409, 'Agents of other members use this runtime.', { code: 'runtime_access_in_use', ...plan })
    }
    // Without the check for a daemon_id, all runtimes that have none would count as one machine,
    // because undefined equals undefined.
    const others =
      apply_to_machine && runtime.daemon_id
        ? runtimes
            .list(call.store, { workspaceId: call.workspace.id })
            .filter(({ id, daemon_id }) => id !== runtime.id && daemon_id === runtime.daemon_id)
        : []
    // The other runtimes of the machine take over only the name. Access and limit change on the
    // requested one alone.
    for (const { id } of others)
      change(call, runtimes, id, { fields: () => ({ custom_name: input.custom_name }), announce: runtimeNews })
    return change(call, runtimes, runtime.id, { fields: () => input, announce: runtimeNews })
  })
}

/**
 * An update of the command-line tool on a machine. It starts after the machine's runs have ended, and a short
 * delay in which it can be cancelled.
 */
interface ToolUpdate extends Stored {
  /**
   * The runtime on which the update was requested. The update still applies to the whole machine.
   */
  parent_id: string
  target_version: string
  /**
   * Set by the first look at which the update may begin, so it can be later than the end of the
   * delay.
   */
  started_at?: string
  cancelled?: boolean
}
export const updates = records<ToolUpdate>('tool_update', 'update')
/**
 * Milliseconds after the request in which an update doesn't start yet and can be cancelled.
 */
const thinkingTime = 2000
/**
 * Milliseconds from started_at until an update counts as completed.
 */
const updateTakes = 6000
/** An update fails if the machine sends no heartbeat for this long. */
const waitsForMachine = 30_000

/**
 * The runtime itself is included even if it has no daemon_id, so the list has at least that one as
 * long as it is stored.
 */
const machineOf = ({ store, workspace }: WorkspaceCall, runtime: StoredRuntime): StoredRuntime[] =>
  runtimes
    .list(store, { workspaceId: workspace.id })
    .filter(({ id, daemon_id }) => id === runtime.id || (daemon_id && daemon_id === runtime.daemon_id))

/** Returns the number of runs that these runtimes are working on. Runs that still wait don't count. */
export function countActiveRuns({ db }: Store, machine: StoredRuntime[]): number {
  // The states are narrower than the open ones that a plan counts, because only runs in progress
  // hold up an update.
  const active = db.get<{ count: number }>(
    `SELECT count(*) AS count FROM tasks WHERE status IN ('dispatched', 'running') AND runtime_id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(machine.map(({ id }) => id))],
  )
  return active?.count ?? 0
}

/** Returns the state of an update. Each call also advances it, because no real machine does. */
function showUpdate(call: WorkspaceCall, held: ToolUpdate) {
  const { store } = call
  const machine = machineOf(call, found(call))
  // Milliseconds by the store's clock, not the system's, so that a test can move the time.
  const since = (time: string) => Date.parse(store.now()) - Date.parse(time)
  const active_tasks = countActiveRuns(store, machine)
  const isReachable = machine.some(({ status }) => status === 'online')
  let update = held
  // Starts the update if the machine is idle and online and the delay has passed. Exactly 2000 ms
  // is still too early.
  if (
    !update.cancelled &&
    !update.started_at &&
    active_tasks === 0 &&
    isReachable &&
    since(update.created_at) > thinkingTime
  )
    update = change(call, updates, update.id, { fields: () => ({ started_at: store.now() }) })
  const { id, target_version, started_at, cancelled, created_at } = update
  const isDone = started_at !== undefined && since(started_at) > updateTakes
  // A look writes the new version only between 6 and 66 seconds after the start. Old updates are
  // looked at again whenever the active one is searched for, and without the upper limit they
  // would put their older version back over a newer one.
  if (isDone)
    for (const runtime of machine)
      if (runtime.metadata?.['cli_version'] !== target_version && since(started_at) < updateTakes + 60_000)
        change(call, runtimes, runtime.id, {
          // The other metadata is copied along, because the field is replaced as a whole.
          fields: () => ({ metadata: { ...runtime.metadata, cli_version: target_version } }),
          announce: runtimeNews,
        })
  // The order decides. A cancelled update stays cancelled whatever the times say, and a started
  // one no longer depends on the machine being online. A machine that is offline for 10 seconds
  // after the request leaves the update pending or scheduled; after more than 30 it reads as
  // expired. This is worked out at each look and not stored.
  const status = cancelled
    ? 'cancelled'
    : isDone
      ? 'completed'
      : started_at
        ? 'running'
        : !isReachable && since(created_at) > waitsForMachine
          ? 'expired'
          : active_tasks > 0
            ? 'scheduled'
            : 'pending'
  const output =
    status === 'completed' ? `Practice machine: version ${target_version} is noted, nothing was installed.` : ''
  const cancellable = status === 'pending' || status === 'scheduled'
  return { id, status, target_version, output, error: '', cancellable, active_tasks }
}

/**
 * Expired, cancelled and completed updates are not in the list, so they don't block a new one.
 */
const isUnfinished = ({ status }: { status: string }) => ['pending', 'running', 'scheduled'].includes(status)
/**
 * An update is stored under one runtime, so the lists of all runtimes on the machine are joined to
 * find it from any of them.
 */
const updatesOf = (call: WorkspaceCall) =>
  machineOf(call, found(call)).flatMap(({ id }) => updates.list(call.store, { parentId: id }))
/**
 * Each update is advanced before it is judged, so one whose time has run out since the last look
 * no longer counts as active. The result is null if there is none.
 */
const activeUpdate = (call: WorkspaceCall) =>
  updatesOf(call)
    .map((update) => showUpdate(call, update))
    .findLast((update) => isUnfinished(update)) ?? null

/**
 * Searches only this machine's updates, so the id of another machine's update is treated as gone.
 */
const updateOf = (call: WorkspaceCall): ToolUpdate =>
  updatesOf(call).find(({ id }) => id === call.params['updateId']) ?? gone('update')

/** A custom command that starts an agent program. */
interface RuntimeProfile extends Stored {
  workspace_id: string
  owner_id: string
  display_name: string
  command_name: string
  fixed_args: string[]
  description?: string
  protocol_family: string
  /**
   * Once set, an edit can't replace it with another machine's.
   */
  daemon_id?: string
  enabled: boolean
}
export const profiles = records<RuntimeProfile>('runtime_profile', 'profile')
/**
 * Shared by creating and editing. runtime_type is not among them, so the protocol family is
 * accepted only on creation.
 */
const profileFields = {
  display_name: text(1, 100),
  command_name: text(1, 500),
  fixed_args: optional(list(text())),
  description: optional(text(0, 1000)),
  daemon_id: optional(text(1)),
}
/**
 * The nulls come before the spread, so they only fill in for fields that the record lacks. The
 * owner is shown as created_by.
 */
const showProfile = ({ owner_id, ...profile }: RuntimeProfile) => ({
  description: null,
  daemon_id: null,
  ...profile,
  created_by: owner_id,
})
const profileNews = () => [{ type: 'daemon:register', payload: {} }]

const profileOf = (call: WorkspaceCall): RuntimeProfile => findHere(call, profiles, call.params['profileId'])
const runtimesOfProfile = ({ store, workspace }: WorkspaceCall, { id }: RuntimeProfile): StoredRuntime[] =>
  runtimes.list(store, { workspaceId: workspace.id }).filter(({ profile_id }) => profile_id === id)

/**
 * When a profile is edited, its own id is passed, so that sending its present name again is no
 * conflict. Names are compared exactly, including upper and lower case.
 */
function checkProfileName({ store, workspace }: WorkspaceCall, name: unknown, id?: string) {
  const other = profiles.list(store, { workspaceId: workspace.id }).find((profile) => profile.display_name === name)
  if (other && other.id !== id) refuse(409, 'There is already a profile with this name.', { code: 'name_taken' })
}

export const runtimeWorkRoutes = [
  forMembers('PATCH /api/runtimes/:id', updateRuntime),
  forMembers('DELETE /api/runtimes/:id', (call) => deleteRuntime(call)),
  forMembers('POST /api/runtimes/:id/unbind-and-delete', (call) => {
    const fields = { expected_active_agent_ids: list(text(1)) }
    deleteRuntime(call, readFields(fields, call.body, true)['expected_active_agent_ids'] as string[])
  }),
  forMembers('POST /api/runtimes/:id/revoke-workspace-access', revokeAccess),

  forMembers('POST /api/runtimes/:id/models', (call) => {
    // The list is fixed when it is asked for, and the client fetches it with a second request
    // under the same runtime and the request's id.
    const runtime = found(call)
    return { runtime_id: runtime.id, ...ask(call, 'models', runtime.id, modelsOf(runtime.provider)) }
  }),
  forMembers('GET /api/runtimes/:id/models/:requestId', (call) => {
    const { id } = found(call)
    return { runtime_id: id, ...answerTo(call, 'models', id, call.params['requestId']) }
  }),
  forMembers('GET /api/runtimes/:id/rate-limits', (call) => ({
    rate_limits: rateLimitsOf(found(call), call.store.now()),
  })),

  forMembers('POST /api/runtimes/:id/updates', (call) => {
    const { id } = found(call, true)
    const { target_version } = readFields({ target_version: text(1) }, call.body, true) as { target_version: string }
    // This check also advances the machine's earlier updates, so one that has finished unseen
    // doesn't block the new one.
    if (activeUpdate(call)) refuse(409, 'This machine is being updated already.', { code: 'update_in_progress' })
    return showUpdate(call, insert<ToolUpdate>(call, updates, { parent_id: id, target_version }))
  }),
  forMembers('GET /api/runtimes/:id/updates/active', activeUpdate),
  forMembers('GET /api/runtimes/:id/updates/:updateId', (call) => showUpdate(call, updateOf(call))),
  forMembers('POST /api/runtimes/:id/updates/:updateId/cancel', (call) => {
    const update = updateOf(call)
    // This look can itself start the update. On an idle machine that is online, a cancellation 3
    // seconds after the request comes too late and is refused.
    if (!showUpdate(call, update).cancellable)
      refuse(409, 'The update has begun and cannot be stopped.', { code: 'update_not_cancellable' })
    return showUpdate(call, change(call, updates, update.id, { fields: () => ({ cancelled: true }) }))
  }),

  forMembers('GET /api/workspaces/:workspaceId/runtime-profiles', ({ store, workspace }) => ({
    profiles: profiles.list(store, { workspaceId: workspace.id }).map((profile) => showProfile(profile)),
  })),
  forAdmins('POST /api/workspaces/:workspaceId/runtime-profiles', (call) => {
    const { runtime_type, ...input } = readFields(
      { ...profileFields, runtime_type: text(1) },
      call.body,
      true,
    ) as unknown as RuntimeProfile & { runtime_type: string }
    checkProfileName(call, input.display_name)
    const profile = {
      ...input,
      fixed_args: input.fixed_args ?? [],
      protocol_family: runtime_type,
      workspace_id: call.workspace.id,
      owner_id: call.userId,
      enabled: true,
    }
    return showProfile(insert<RuntimeProfile>(call, profiles, profile, profileNews))
  }),
  forAdmins('PATCH /api/workspaces/:workspaceId/runtime-profiles/:profileId', (call) => {
    const input = readFields(profileFields, call.body, false)
    const profile = profileOf(call)
    const { id, daemon_id } = profile
    // A profile without a machine may still get one, and sending the same machine again is
    // allowed.
    if (input['daemon_id'] && daemon_id && daemon_id !== input['daemon_id'])
      refuse(409, 'This custom runtime belongs to another machine already.', {
        code: 'runtime_profile_machine_conflict',
      })
    if (input['display_name']) checkProfileName(call, input['display_name'], id)
    return call.store.commit(() => {
      // The profile and the names of its runtimes change in one commit, so that they don't drift
      // apart. The runtimes aren't announced one by one, because the profile's announcement covers
      // the change.
      const next = change(call, profiles, id, { fields: () => input, announce: profileNews })
      for (const runtime of runtimesOfProfile(call, profile))
        change(call, runtimes, runtime.id, { fields: () => ({ name: next.display_name }) })
      return showProfile(next)
    })
  }),
  forAdmins('DELETE /api/workspaces/:workspaceId/runtime-profiles/:profileId', (call) =>
    call.store.commit(() => {
      const profile = profileOf(call)
      const users = runtimesOfProfile(call, profile)
      // Checked for all runtimes of the profile before any is removed. Runtimes without visible
      // agents are deleted along with the profile.
      if (users.some((runtime) => agentsOn(call, runtime).length > 0))
        refuse(409, 'Agents still use this profile. Give them another runtime first.', { code: 'profile_in_use' })
      for (const runtime of users) remove(call, runtimes, runtime.id, {})
      remove(call, profiles, profile.id, { announce: profileNews })
    }),
  ),

  // The tool's latest release, in the format of a code host's API.
  open('GET /practice/tool-release', () => ({ tag_name: LATEST_TOOL })),
]
