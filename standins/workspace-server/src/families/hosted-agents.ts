/*
 * Manages a workspace's single connection to a hosted agent service, together with the runtime
 * record that stands for it among the machines. Saving for the first time creates both, and
 * disconnecting removes both after releasing the agents bound to the runtime. Whether the service
 * is up is not stored but worked out in show, from the enabled flag and the time since started_at.
 * As show also sets the runtime online, the change takes place when somebody next reads the
 * connection.
 */
import type { WorkspaceCall } from '../engine/call.ts'
import { list, number, optional, readFields, record, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { refuse } from '../engine/refusal.ts'
import { forAdmins, forMembers } from '../engine/routes.ts'
import { change, insert, remove } from '../engine/write.ts'
import { openStates } from '../runs/task.ts'
import { agents } from './agents.ts'
import { runtimes } from './runtimes.ts'

/**
 * A workspace's connection to a service that runs agents in its cloud. The service is simulated and starts after a
 * few seconds. Tokens are only checked, not stored.
 */
interface Connection extends Stored {
  workspace_id: string
  name: string
  base_url: string
  environment_id: string
  /**
   * Kept in place of the token, so that a later request with an empty token can still be checked
   * against its address.
   */
  token_region: Region
  /**
   * Addresses in the form that keyOf gives them.
   */
  repositories: string[]
  /**
   * False while the connection is paused. Its settings and agents stay.
   */
  enabled: boolean
  max_concurrency: number
  run_timeout_minutes: number
  /**
   * Set on creation and again on resuming, but not when settings change.
   */
  started_at: string
}
const connections = records<Connection>('hosted_agents', 'connection')
/**
 * Milliseconds from started_at until the service counts as up.
 */
const startTakes = 4000

type Region = 'global' | 'cn'
/**
 * Looks for .cn. with a dot on both sides, anywhere in the address. Everything else is global.
 */
const regionOf = (address: string): Region => (address.includes('.cn.') ? 'cn' : 'global')

/** The region is part of the token's prefix. */
const regionOfToken = (token: string): Region | undefined =>
  /^pt-\S/.test(token) ? (token.startsWith('pt-cn') ? 'cn' : 'global') : undefined

const environments: Record<Region, { id: string; name: string }[]> = {
  global: [
    { id: 'env-standard', name: 'Standard' },
    { id: 'env-large', name: 'Large machines' },
  ],
  cn: [{ id: 'env-cn', name: 'Standard, China' }],
}
const hostedAgents = [
  { id: 'qa-builder', name: 'Builder' },
  { id: 'qa-reviewer', name: 'Reviewer' },
]

/**
 * Taking the first is enough, because save changes an existing connection and inserts one only if
 * there is none.
 */
const connectionOf = ({ store, workspace }: WorkspaceCall) => connections.list(store, { workspaceId: workspace.id })[0]
const runtimeOf = ({ store, workspace }: WorkspaceCall) =>
  runtimes.list(store, { workspaceId: workspace.id }).find(({ provider }) => provider === 'qoder_cloud')
/**
 * Active agents bound to the service's runtime. Without a runtime the list is empty, and agents
 * that have no runtime either are not mistaken for bound ones.
 */
const agentsOf = (call: WorkspaceCall) => {
  const runtime = runtimeOf(call)
  return agents
    .list(call.store, { workspaceId: call.workspace.id, archived: false })
    .filter(({ runtime_id }) => runtime && runtime_id === runtime.id)
}
const news = () => [{ type: 'daemon:register', payload: {} }]

/**
 * Writes and announces only a real change. show calls this on every read while the service is up,
 * and would otherwise send an event each time.
 */
function setRuntime(call: WorkspaceCall, status: 'online' | 'offline') {
  const runtime = runtimeOf(call)
  if (runtime && runtime.status !== status)
    change(call, runtimes, runtime.id, {
      fields: () => ({ status, last_seen_at: call.store.now() }),
      announce: news,
    })
}

function show(call: WorkspaceCall) {
  const connection = connectionOf(call)
  if (!connection) return { configured: false, available: true }
  const { store } = call
  // Saved at 10:00:00.000, the connection is still starting at 10:00:04.000 and up a millisecond
  // later.
  const isUp = connection.enabled && Date.parse(store.now()) - Date.parse(connection.started_at) > startTakes
  if (isUp) setRuntime(call, 'online')
  // Passed to SQLite as one JSON value, which json_each unfolds, so the statement stays the same
  // for any number of ids.
  const agentIds = JSON.stringify(agentsOf(call).map(({ id }) => id))
  const count = (states: string[]) =>
    store.db.get<{ count: number }>(
      `SELECT count(*) AS count FROM tasks WHERE agent_id IN (SELECT value FROM json_each(?)) AND status IN (SELECT value FROM json_each(?))`,
      [agentIds, JSON.stringify(states)],
    )?.count ?? 0
  const { name, base_url, environment_id, repositories, enabled, max_concurrency, run_timeout_minutes } = connection
  // Runs already under way. They are subtracted from all open runs to get the queued ones, which
  // requires openStates to include both of these. With five open runs, two of them running, three
  // are queued.
  const active = count(['running', 'dispatched'])
  return {
    configured: true,
    available: true,
    has_token: true,
    status: isUp ? 'online' : '',
    last_error: '',
    active_runs: active,
    queued_runs: count(openStates) - active,
    name,
    base_url,
    environment_id,
    repositories,
    enabled,
    max_concurrency,
    run_timeout_minutes,
  }
}

/**
 * Brings different spellings of a repository to one key. Slashes have to go before the ending:
 * Larkfield/App.git/ loses the slash, then .git, and becomes larkfield/app.
 */
const keyOf = (address: string) =>
  address
    .trim()
    .replace(/\/+$/, '')
    .replace(/\.git$/, '')
    .toLowerCase()

/** Returns the region for which a token is valid. An empty token means the stored one. */
function checkToken(call: WorkspaceCall, token: string, address: string): Region {
  // Undefined if the token has the wrong form, or if it is empty and nothing is stored yet. That
  // equals no region, so both are refused, as is an empty token with an address in another region.
  const region = token ? regionOfToken(token) : connectionOf(call)?.token_region
  if (region !== regionOf(address)) refuse(422, 'Qoder does not accept this access token.', { code: 'invalid_token' })
  return regionOf(address)
}

/** Reads a connection from the request. Empty fields keep their stored value. */
function readConnection(call: WorkspaceCall) {
  // Separates the tokens from the other fields, because the rest is spread into the stored record.
  const { qoder_token, github_tokens, ...input } = readFields(
    {
      name: text(1, 100),
      base_url: text(1),
      environment_id: text(1),
      qoder_token: text(),
      github_tokens: optional(record),
      max_concurrency: number,
      run_timeout_minutes: number,
    },
    call.body,
    true,
  ) as Pick<Connection, 'name' | 'base_url' | 'environment_id' | 'max_concurrency' | 'run_timeout_minutes'> & {
    qoder_token: string
    github_tokens?: Record<string, string>
  }
  const region = checkToken(call, qoder_token, input.base_url)
  if (!environments[region].some(({ id }) => id === input.environment_id))
    refuse(422, 'This environment is not in the region.', { code: 'invalid_environment' })
  const stored = connectionOf(call)?.repositories ?? []
  for (const [address, token] of Object.entries(github_tokens ?? {}))
    if (!token && !stored.includes(address)) refuse(422, `Enter an access token for ${address}.`, { code: 'no_token' })
  // The repositories sent replace the stored ones, so any left out are dropped. Without the field,
  // all stay. The set removes spellings that end in the same key.
  const repositories = github_tokens ? [...new Set(Object.keys(github_tokens).map(keyOf))] : stored
  return { ...input, token_region: region, repositories }
}

/** Saves the connection. A paused one stays paused unless it is resumed. */
function save(call: WorkspaceCall, { resume = false } = {}) {
  return call.store.commit(() => {
    const held = connectionOf(call)
    // A new connection is enabled, an existing one keeps its state, and resume enables it in
    // either case.
    const input = { ...readConnection(call), enabled: resume || (held?.enabled ?? true) }
    if (held) {
      // Only going from paused to enabled starts the wait again. Changing a setting leaves a
      // running connection online.
      const isRestart = input.enabled && !held.enabled
      change(call, connections, held.id, {
        fields: () => ({ ...input, ...(isRestart && { started_at: call.store.now() }) }),
      })
    } else {
      const place = { workspace_id: call.workspace.id }
      // The runtime is inserted in the same commit, as offline. A later call of show brings it
      // online.
      insert<Connection>(call, connections, { ...place, ...input, started_at: call.store.now() })
      insert(
        call,
        runtimes,
        {
          ...place,
          owner_id: call.userId,
          name: 'Qoder Cloud Agents',
          provider: 'qoder_cloud',
          runtime_mode: 'cloud' as const,
          status: 'offline' as const,
          visibility: 'public' as const,
          last_seen_at: call.store.now(),
        },
        news,
      )
    }
    return show(call)
  })
}

function stop(call: WorkspaceCall) {
  const held = connectionOf(call)
  // Has to come before show, which would set the runtime online again if the connection were still
  // enabled.
  if (held) change(call, connections, held.id, { fields: () => ({ enabled: false }) })
  setRuntime(call, 'offline')
  return show(call)
}

function disconnect(call: WorkspaceCall) {
  const fields = { expected_active_agent_ids: list(text(1)) }
  // The agents that the client believes to be bound, so that nobody releases one they have not
  // seen.
  const expected = readFields(fields, call.body, true)['expected_active_agent_ids'] as string[]
  return call.store.commit(() => {
    const bound = agentsOf(call)
    // Sorted, so that the order doesn't matter: b, a and a, b both become "a,b".
    const [known, actual] = [expected, bound.map(({ id }) => id)].map((each) => each.toSorted().join())
    if (known !== actual)
      refuse(409, 'The agents on this connection have changed.', {
        code: 'runtime_delete_plan_changed',
        active_agents: bound.map(({ id, name }) => ({ id, name })),
      })
    // Agents are released before the runtime goes, so that none of these still points to a removed
    // record.
    for (const { id } of bound)
      change(call, agents, id, {
        fields: () => ({ runtime_id: undefined }),
        announce: () => [{ type: 'agent:updated', payload: { agent_id: id } }],
      })
    const [held, runtime] = [connectionOf(call), runtimeOf(call)]
    if (runtime) remove(call, runtimes, runtime.id, { announce: news })
    if (held) remove(call, connections, held.id, {})
    return show(call)
  })
}

const place = '/api/workspaces/:workspaceId/qoder'

/**
 * Members may look, while changes are for admins. The check route reads and validates the body as
 * saving does, but stores nothing and returns no content.
 */
export const hostedAgentRoutes = [
  forMembers(`GET ${place}`, show),
  forMembers(`GET ${place}/agents`, (call) => ({ items: connectionOf(call) ? hostedAgents : [] })),
  forAdmins(`PUT ${place}`, (call) => save(call)),
  forAdmins(`POST ${place}/resume`, (call) => save(call, { resume: true })),
  forAdmins(`POST ${place}/check`, (call) => void readConnection(call)),
  forAdmins(`POST ${place}/stop`, stop),
  forAdmins(`POST ${place}/disconnect`, disconnect),
  forAdmins(`POST ${place}/environments`, (call) => {
    const { qoder_token, base_url } = readFields({ qoder_token: text(), base_url: text(1) }, call.body, true) as {
      qoder_token: string
      base_url: string
    }
    return { items: environments[checkToken(call, qoder_token, base_url)] }
  }),
]
