/*
 * Tests autopilots through the HTTP interface of a real server: schedules, webhooks, manual
 * starts, deleted projects and replays. The server reads its time from a variable, which a test
 * moves forward before it runs the due autopilots itself. All tests share one server, one agent
 * and that time, so changes made by one test remain for the next. Each test creates its own
 * autopilot to keep its runs and deliveries apart.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { AutopilotDelivery, AutopilotRun, AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { runtimes } from '../families/runtimes.ts'
import { agents } from '../families/agents.ts'
import { users, workspaces } from '../engine/people.ts'
import { insert } from '../engine/write.ts'
import { startServer, type WorkspaceServer } from '../server.ts'
import { runAutopilots } from './start.ts'

let server: WorkspaceServer
/**
 * The server's clock reads this at each call, so adding to it moves the server's time.
 */
let time = Date.parse('2026-11-12T08:00:00.000Z')
let agent: string

beforeAll(async () => {
  server = await startServer({ clock: () => new Date(time) })
  const { store } = server
  // The agent goes into the first workspace listed, while ask names its workspace by slug. Both
  // have to mean the same one, or the autopilots couldn't use the agent.
  const place = { workspace_id: workspaces.list(store)[0]?.id ?? '', owner_id: users.list(store)[0]?.id ?? '' }
  // The runtime has to be online, because an offline one makes runs end as skipped.
  const machine = { name: 'Here', provider: 'practice', runtime_mode: 'local', status: 'online' } as const
  const runtime_id = insert({ store }, runtimes, { ...place, ...machine }).id
  agent = insert({ store }, agents, { ...place, name: 'Otis', runtime_id }).id
})
afterAll(() => server.stop())

/**
 * Takes the method and path in one string, separated by a space. It doesn't check the response
 * status, so a refused request returns its error body, which several tests compare. A full URL is
 * treated as a webhook call: it gets the event header but no token, since the URL alone has to be
 * enough.
 */
async function ask<T>(line: string, body?: object | string): Promise<T> {
  const [method = '', path = ''] = line.split(' ')
  const response = await fetch(path.startsWith('http') ? path : server.url + path, {
    method,
    headers: path.startsWith('http')
      ? { 'X-Shop-Event': 'order', 'Content-Type': 'application/json' }
      : { Authorization: `Bearer ${server.token}`, 'X-Workspace-Slug': 'larkfield' },
    ...(body !== undefined && { body: typeof body === 'string' ? body : JSON.stringify(body) }),
  })
  // A 204 response has no body, and reading it as JSON would throw.
  return (response.status === 204 ? undefined : await response.json()) as T
}

async function createAutopilot(input: object = {}) {
  const fields = { title: 'Report', assignee_type: 'agent', assignee_id: agent, ...input }
  const { id } = await ask<{ id: string }>('POST /api/autopilots', fields)
  // Fetches the runs anew at each call, so a test can compare them before and after a step.
  return { id, runs: () => ask<AutopilotRun[]>(`GET /api/autopilots/${id}/runs`) }
}

it('starts by its schedule, in its time zone, and not while it is paused', async () => {
  const { id, runs } = await createAutopilot()
  const schedule = { kind: 'schedule', cron_expression: 'TZ=Europe/Oslo 0 10 * * *' }
  const trigger = await ask<AutopilotTrigger>(`POST /api/autopilots/${id}/triggers`, schedule)
  // Oslo is one hour ahead of UTC in November, so 10:00 there is 09:00 UTC, one hour after the
  // clock's start.
  expect(trigger.next_run_at).toBe('2026-11-12T09:00:00.000Z')
  const pass = (hours: number) => {
    time += hours * 3_600_000
    runAutopilots(server.store)
  }
  pass(1)
  expect(await runs()).toMatchObject([{ status: 'issue_created', source: 'schedule', issue_id: expect.any(String) }])
  await ask(`PATCH /api/autopilots/${id}`, { status: 'paused' })
  // Passes the start at 09:00 UTC on the next day, which must create no run because the autopilot
  // is paused.
  pass(24)
  expect(await runs()).toHaveLength(1)
  await ask(`PATCH /api/autopilots/${id}`, { status: 'active' })
  // Two runs, not three: the start missed during the pause isn't made up for after resuming.
  pass(24)
  expect(await runs()).toHaveLength(2)
})

it.each([
  { when: 'it fits', payload: { action: 'paid', order: { total: 120 } }, status: 'dispatched', reason: null },
  {
    when: 'it is too small',
    payload: { action: 'paid', order: { total: 20 } },
    status: 'ignored',
    reason: 'payload_filtered',
  },
  { when: 'it is another action', payload: { action: 'sent' }, status: 'ignored', reason: 'event_filtered' },
])('takes what a webhook receives when $when: $status', async ({ payload, status, reason }) => {
  const { id, runs } = await createAutopilot({ execution_mode: 'run_only' })
  // All parts of the filter have to fit: the event, the action and a total above 100. A total of
  // 120 passes and 20 fails the condition, while "sent" already fails at the action and gives a
  // different reason.
  const { webhook_url, id: triggerId } = await ask<AutopilotTrigger>(`POST /api/autopilots/${id}/triggers`, {
    kind: 'webhook',
    event_filters: [{ event: 'order', actions: ['paid'], conditions: [{ path: 'order.total', op: 'gt', value: 100 }] }],
  })
  await ask(`POST ${webhook_url}`, payload)
  const list = await ask<{ deliveries: AutopilotDelivery[] }>(`GET /api/autopilots/${id}/deliveries`)
  // The array has to match in length too, so an ignored call is still recorded as exactly one
  // delivery. Event and provider come from the X-Shop-Event header that ask sends.
  expect(list.deliveries).toMatchObject([{ status, reason_code: reason, event: 'order', provider: 'shop' }])
  expect(await runs()).toHaveLength(status === 'dispatched' ? 1 : 0)

  // After the rotation the old URL must no longer work.
  await ask(`POST /api/autopilots/${id}/triggers/${triggerId}/rotate`)
  expect(await ask(`POST ${webhook_url}`, payload)).toHaveProperty('error')
})

it('says why it starts nothing, and takes no unreadable schedule even while it is paused', async () => {
  const { id } = await createAutopilot({ execution_mode: 'run_only' })
  const runNow = () => ask<AutopilotRun>(`POST /api/autopilots/${id}/trigger`)
  expect(await runNow()).toMatchObject({ status: 'running', reason_code: null })
  // The first run is still active, so further starts are recorded with a reason and start no
  // second task.
  const again = [await runNow(), await runNow()]
  expect(again.map(({ reason_code }) => reason_code)).toEqual(['already_active', 'already_active'])
  await ask(`PATCH /api/autopilots/${id}`, { status: 'paused' })
  // Hours go from 0 to 23, so 24 is invalid. The trigger must be refused at once, although a
  // paused autopilot wouldn't use its schedule yet.
  const schedule = { kind: 'schedule', cron_expression: '0 24 * * *' }
  expect(await ask(`POST /api/autopilots/${id}/triggers`, schedule)).toMatchObject({ code: 'invalid_schedule' })
  expect(await ask(`PATCH /api/autopilots/${id}`, { status: 'active' })).toMatchObject({ status: 'active' })

  // The runtimes stay offline for the remaining tests, which don't look at the outcome of runs.
  for (const one of runtimes.list(server.store)) runtimes.update(server.store, { ...one, status: 'offline' }, one)
  expect(await runNow()).toMatchObject({ status: 'skipped', reason_code: 'runtime_offline' })
})

it('keeps the autopilots of a deleted project, without a project', async () => {
  const project = await ask<{ id: string }>('POST /api/projects', { title: 'Trade fair' })
  const { id } = await createAutopilot({ project_id: project.id })
  await ask(`DELETE /api/projects/${project.id}`)
  const { autopilot } = await ask<{ autopilot: object }>(`GET /api/autopilots/${id}`)
  expect(autopilot).toMatchObject({ project_id: null, status: 'active' })
})

it('processes a replay once for each key', async () => {
  const { id } = await createAutopilot({ execution_mode: 'run_only' })
  // The filter wants "refund" but ask sends "order", so the event doesn't fit. The delivery is
  // listed all the same and can be replayed.
  const filter = { kind: 'webhook', event_filters: [{ event: 'refund' }] }
  const { webhook_url } = await ask<AutopilotTrigger>(`POST /api/autopilots/${id}/triggers`, filter)
  await ask(`POST ${webhook_url}`, {})
  const list = () => ask<{ deliveries: AutopilotDelivery[] }>(`GET /api/autopilots/${id}/deliveries`)
  const [first] = (await list()).deliveries
  // Uses fetch directly, because ask can neither send an Idempotency-Key nor return the status.
  const replay = (key: string) =>
    fetch(`${server.url}/api/autopilots/${id}/deliveries/${first!.id}/replay`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${server.token}`, 'X-Workspace-Slug': 'larkfield', 'Idempotency-Key': key },
    })
  // The repeated key "one" also succeeds but must add no delivery. Two replays and the original,
  // which has no key, remain, newest first.
  for (const key of ['one', 'one', 'two']) expect((await replay(key)).status).toBe(200)
  expect((await list()).deliveries.map(({ dedupe_key }) => dedupe_key)).toEqual(['two', 'one', null])
})
