/*
 * Tests the daemon routes over HTTP against one running server, whose clock the tests move by
 * hand. Both tests act as the same machine and share the server's store, so what the first leaves
 * behind is still there in the second. The second therefore registers again before it compares
 * anything.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startServer, type WorkspaceServer } from '../server.ts'
import { missSilentDaemons } from './daemons.ts'
import { runtimes } from './runtimes.ts'

let server: WorkspaceServer
let now = Date.parse('2027-01-04T09:00:00Z')
beforeAll(async () => {
  // The clock reads the variable on each call, so adding to it moves the server's time without
  // waiting.
  server = await startServer({ clock: () => new Date(now) })
})
afterAll(() => server.stop())

/**
 * The default token is evaluated per call, which matters because the server exists only after
 * beforeAll.
 */
const say = async (what: string, token = server.token) => {
  const response = await fetch(`${server.url}/api/daemon/${what}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify({ daemon_id: 'here', device_name: 'Desk', cli_version: '1.2.0' }),
  })
  const text = await response.text()
  // An empty body stays an empty string, since JSON.parse would throw on it.
  return { status: response.status, answer: text && JSON.parse(text) }
}
const states = () =>
  runtimes
    .list(server.store)
    .filter(({ daemon_id }) => daemon_id === 'here')
    .map(({ status }) => status)

it('keeps the runtimes of a machine online for as long as its daemon is heard of', async () => {
  const heard: string[] = []
  server.store.onAnnounced((news) => heard.push(...news.map(({ type }) => type)))
  expect(await say('register', 'nobody')).toMatchObject({ status: 401 })
  expect(await say('heartbeat')).toMatchObject({ answer: { registered: false } })
  const first = await say('register')
  // Without this check, the comparison of states below would also pass with no runtimes at all.
  expect(first.answer.workspaces).not.toHaveLength(0)
  expect(heard).toContain('daemon:register')
  await say('register') // registering again must not add a second runtime
  expect(states()).toEqual(first.answer.workspaces.map(() => 'online'))

  // Registering at 0 s sets the deadline to 15 s, and this heartbeat at 10 s moves it to 25 s. The
  // check at 20 s therefore finds the runtimes online, and the one at 30 s takes them offline.
  now += 10_000
  expect(await say('heartbeat')).toMatchObject({ answer: { registered: true, active_task_count: 0 } })
  now += 10_000
  expect(missSilentDaemons(server.store)).toBeGreaterThan(0)
  expect(new Set(states())).toEqual(new Set(['online']))
  now += 10_000
  missSilentDaemons(server.store)
  expect(new Set(states())).toEqual(new Set(['offline']))
  expect(await say('heartbeat')).toMatchObject({ answer: { registered: false } })

  await say('register')
  await say('leave')
  expect(new Set(states())).toEqual(new Set(['offline']))
})

it('has a machine register again once its owner has a new workspace', async () => {
  const { answer } = await say('register')
  const created = await fetch(`${server.url}/api/workspaces`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${server.token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify({ name: 'Second', slug: 'second', issue_prefix: 'SEC' }),
  })
  expect(created.ok).toBe(true)
  // The daemon is still within its deadline, but the new workspace is not in the list stored when
  // it registered.
  expect(await say('heartbeat')).toMatchObject({ answer: { registered: false } })
  expect((await say('register')).answer.workspaces).toHaveLength(answer.workspaces.length + 1)
  expect(await say('heartbeat')).toMatchObject({ answer: { registered: true } })
})
