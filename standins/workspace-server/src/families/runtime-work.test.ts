/*
 * Tests the runtime routes over HTTP against one server that all the tests share, so records made
 * by one test are still there in the next. Requests go through a helper that sends the server's
 * token and the id of the first workspace. Runtimes, users and agents are inserted directly into
 * the store, and results are read back from there or from the answers. The server takes its time
 * from a variable, so a test moves the clock by adding to it and doesn't wait.
 */
import { ApiError } from '@quorvel/core/api/api-error.ts'
import { parseRuntimeAccessRevocationPlan } from '@quorvel/core/runtimes/runtime-access.ts'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startServer, type WorkspaceServer } from '../server.ts'
import { change, insert } from '../engine/write.ts'
import { users, memberships, workspaces } from '../engine/people.ts'
import { agents } from './agents.ts'
import { runtimes } from './runtimes.ts'

let server: WorkspaceServer
/**
 * The server's clock reads this at each call, in milliseconds. It stands still unless a test adds
 * to it.
 */
let now = Date.parse('2027-01-04T09:00:00Z')
beforeAll(async () => {
  server = await startServer({ clock: () => new Date(now) })
})
afterAll(() => server.stop())

/**
 * Takes the method and path as one string, such as 'GET /api/runtimes'. Without a body, the spread
 * adds nothing to the request.
 */
async function ask(line: string, body?: object) {
  const [method = '', path = ''] = line.split(' ')
  const [workspace] = workspaces.list(server.store)
  const response = await fetch(server.url + path, {
    method,
    headers: {
      Authorization: `Bearer ${server.token}`,
      'Content-Type': 'application/json',
      'X-Workspace-ID': workspace!.id,
    },
    ...(body && { body: JSON.stringify(body) }),
  })
  // Read as text first, because a 204 has no body and parsing an empty text as JSON would throw.
  // The answer is then the empty text itself.
  const text = await response.text()
  return { status: response.status, answer: text && JSON.parse(text) }
}

/**
 * Inserts one runtime for each name, all with the same daemon_id, which is what makes them one
 * machine to the routes. They belong to the workspace's first member, and the name also serves as
 * the provider.
 */
function makeMachine(daemon_id: string, names: string[]) {
  const [workspace] = workspaces.list(server.store)
  const [member] = memberships.list(server.store, { workspaceId: workspace!.id })
  const place = { workspace_id: workspace!.id, owner_id: member!.owner_id }
  return names.map((name) =>
    insert({ store: server.store }, runtimes, {
      ...place,
      daemon_id,
      name,
      provider: name,
      runtime_mode: 'local',
      status: 'online',
      visibility: 'public',
      metadata: { cli_version: 'v1.0.0' },
    }),
  )
}

it('restricts a runtime that others use only by a plan that is still true', async () => {
  const [runtime] = makeMachine('shared', ['claude'])
  const { workspace_id, id } = runtime!
  // Each agent gets a new user as its owner, so it belongs to somebody other than the runtime's
  // owner and would lose access.
  const addAgent = (name: string) => {
    const owner = insert({ store: server.store }, users, { name, email: `${name}@acme.example` })
    return insert({ store: server.store }, agents, { workspace_id, owner_id: owner.id, name, runtime_id: id })
  }
  const wren = addAgent('Wren')
  const refused = await ask(`PATCH /api/runtimes/${id}`, { visibility: 'private', shared_with: [] })
  // Wraps the answer in the error that the client's own parser expects, so the test also checks
  // that the parser understands the server's format.
  const planIn = ({ status, answer }: typeof refused) =>
    parseRuntimeAccessRevocationPlan(new ApiError('', status, '', answer))
  expect(planIn(refused)).toEqual({ agents: [{ id: wren.id, name: 'Wren' }], activeTaskIds: [] })

  const rook = addAgent('Rook')
  const revoke = (expected: string[]) =>
    ask(`POST /api/runtimes/${id}/revoke-workspace-access`, {
      expected_nonowner_agent_ids: expected,
      expected_task_ids: [],
      shared_with: [],
    })
  // Rook was added after the first plan, so a plan with Wren alone is refused. The refusal carries
  // the new plan with both agents, and Wren keeps the runtime.
  expect(planIn(await revoke([wren.id]))?.agents).toHaveLength(2)
  expect(agents.find(server.store, wren.id)?.runtime_id).toBe(id)
  // The ids are in another order than the agents were added, which must not matter.
  expect((await revoke([rook.id, wren.id])).status).toBe(204)
  expect(agents.find(server.store, wren.id)?.runtime_id).toBeUndefined()
})

// 0 and 51 lie just outside the range from 1 to 50, 2.5 is not whole, and 'many' is not a number.
it.each([0, 51, 2.5, 'many'])('takes no limit of %s', async (max_concurrent_tasks) => {
  const [runtime] = makeMachine('limits', ['codex'])
  expect((await ask(`PATCH /api/runtimes/${runtime!.id}`, { max_concurrent_tasks })).status).toBe(400)
})

it('names and updates all runtimes of a machine together', async () => {
  const [first, second] = makeMachine('desk', ['claude', 'codex'])
  await ask(`PATCH /api/runtimes/${first!.id}`, { custom_name: 'Shelf', apply_to_machine: true })
  expect(runtimes.find(server.store, second!.id)?.custom_name).toBe('Shelf')

  const path = `/api/runtimes/${first!.id}/updates`
  const { answer: update } = await ask(`POST ${path}`, { target_version: 'v2.0.0' })
  // The second runtime shares the daemon_id, so the update that is pending on the first one blocks
  // it too.
  expect(await ask(`POST /api/runtimes/${second!.id}/updates`, { target_version: 'v2.0.0' })).toMatchObject({
    status: 409,
  })
  const statuses = []
  // The looks happen at 0, 7 and 14 seconds. At 0 the update is still in its delay of 2 seconds,
  // the look at 7 starts it, and at 14 it has run for 7 of the 6 seconds that it needs.
  for (let look = 0; look < 3; look += 1) {
    statuses.push((await ask(`GET ${path}/${update.id}`)).answer.status)
    now += 7000
  }
  expect(statuses).toEqual(['pending', 'running', 'completed'])
  expect(runtimes.find(server.store, second!.id)?.metadata?.['cli_version']).toBe('v2.0.0')
})

it('keeps a paused connection to hosted agents paused when it is edited', async () => {
  const place = `/api/workspaces/${workspaces.list(server.store)[0]!.id}/qoder`
  const connection = {
    name: 'Hosted',
    base_url: 'https://api.example',
    environment_id: 'env-standard',
    qoder_token: 'pt-1',
    max_concurrency: 3,
    run_timeout_minutes: 60,
  }
  expect((await ask(`PUT ${place}`, connection)).answer.enabled).toBe(true)
  await ask(`POST ${place}/stop`)
  // An edit sends the whole connection again, and must not switch it on as a side effect. Only the
  // resume request does that.
  expect((await ask(`PUT ${place}`, { ...connection, max_concurrency: 5 })).answer.enabled).toBe(false)
  expect((await ask(`POST ${place}/resume`, connection)).answer.enabled).toBe(true)
})

it('also renames the runtimes that use a profile when the profile is renamed', async () => {
  const path = `/api/workspaces/${workspaces.list(server.store)[0]!.id}/runtime-profiles`
  const { answer: profile } = await ask(`POST ${path}`, {
    runtime_type: 'codex',
    display_name: 'Careful reviewer',
    command_name: 'codex',
  })
  const [runtime] = makeMachine('desk', ['Careful reviewer'])
  // Ties the runtime to the profile directly in the store. The rename finds its runtimes by
  // profile_id, not by their name.
  change({ store: server.store }, runtimes, runtime!.id, { fields: () => ({ profile_id: profile.id }) })
  await ask(`PATCH ${path}/${profile.id}`, { display_name: 'Strict reviewer' })
  expect(runtimes.find(server.store, runtime!.id)?.name).toBe('Strict reviewer')
})
