/*
 * Tests the workspace server from outside, through real HTTP requests and WebSockets. One server
 * is started for the whole file, so its data carries over from test to test, and a test that
 * changes a shared issue or setting affects those after it. Requests go through `ask`, which signs
 * in as the server's own user unless told otherwise. Events are collected by `connect`, whose
 * `until` waits for one of a given type.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { memberships, users, workspaces } from './engine/people.ts'
import { startSession } from './engine/tokens.ts'
import { insert } from './engine/write.ts'
import { startServer, type WorkspaceServer } from './server.ts'

/**
 * Describes just the fields that the tests read. An event about an issue has the revision inside
 * the issue, and one about a comment has it beside.
 */
interface Frame {
  type: string
  payload: { issue?: { id: string; revision: number; title?: string }; issue_revision?: number }
}

let server: WorkspaceServer
let guest: string
/**
 * Every socket that a test opens, so that they can be closed together at the end.
 */
const open: WebSocket[] = []

beforeAll(async () => {
  server = await startServer({ onDefect: () => {} })
  const { store } = server
  const workspace = workspaces.list(store)[0]
  const { id } = insert({ store }, users, { name: 'Lena', email: 'lena@larkfield.example' })
  // The guest is a member of the workspace but is added to no project. The test of issues outside
  // projects depends on this.
  insert({ store }, memberships, { workspace_id: workspace?.id ?? '', owner_id: id, role: 'guest' })
  guest = startSession(store, id).token
})
afterAll(async () => {
  // Ends the connections before the server is stopped, so that none is left open while it shuts
  // down.
  for (const socket of open) socket.terminate()
  await server.stop()
})

/**
 * Text is sent as it is, which makes it possible to send a body that is not JSON. Objects are
 * encoded first. The headers of a test come last and can replace the workspace.
 */
async function ask(
  method: string,
  path: string,
  {
    body,
    token = server.token,
    headers = {},
  }: { body?: object | string; token?: string; headers?: Record<string, string> } = {},
) {
  const response = await fetch(server.url + path, {
    method,
    headers: { Authorization: `Bearer ${token}`, 'X-Workspace-Slug': 'larkfield', ...headers },
    ...(body !== undefined && { body: typeof body === 'string' ? body : JSON.stringify(body) }),
  })
  const text = await response.text()
  // Only an object is parsed. An answer that starts with anything else, even a JSON list, stays
  // text.
  return {
    status: response.status,
    headers: response.headers,
    body: text.startsWith('{') ? JSON.parse(text) : text,
  }
}

/** Connects a page's WebSocket and collects its events. */
async function connect(token = server.token) {
  const socket = new WebSocket(`${server.wsUrl}?workspace_slug=larkfield`)
  // Added before the connection succeeds, so that a refused socket is cleaned up as well.
  open.push(socket)
  const frames: Frame[] = []
  const listeners = new Set<() => void>()
  // The event is stored before the listeners are called, because they search the list instead of
  // receiving it.
  socket.on('message', (data: Buffer) => {
    frames.push(JSON.parse(data.toString()) as Frame)
    for (const listener of listeners) listener()
  })
  // The token is sent as the first message after opening and not as part of the address.
  socket.once('open', () => socket.send(JSON.stringify({ type: 'auth', payload: { token } })))
  // Gives the first event of a type, even if it arrived before the call. Waiting twice for the
  // same type therefore returns the same event. If the socket closes first, the promise is
  // rejected with the code.
  const until = (type: string) =>
    new Promise<Frame>((resolve, reject) => {
      const look = () => {
        const found = frames.find((frame) => frame.type === type)
        if (!found) return
        listeners.delete(look)
        resolve(found)
      }
      listeners.add(look)
      socket.once('close', (code) => reject(new Error(`closed with ${code}`)))
      // Looks once at what is already there. Otherwise an event that came earlier would be waited
      // for in vain.
      look()
    })
  // The page counts as connected when its token has been accepted. A refused token closes the
  // socket, so `connect` itself is rejected.
  await until('auth_ack')
  return { frames, until }
}

it.each([
  { when: 'there is no session', path: '/api/me', token: 'nobody', status: 401 },
  { when: 'the token was made up for a real session', path: '/api/me', token: 'x', status: 401 },
  { when: 'the workspace is not the caller’s', path: '/api/issues', slug: 'elsewhere', status: 403 },
  { when: 'the issue does not exist', path: '/api/issues/LRK-999', status: 404 },
  { when: 'a guest asks for what is in no project', path: '/api/issues/LRK-1', guest: true, status: 404 },
  { when: 'a guest looks for agents', path: '/api/runtimes', guest: true, status: 403 },
  { when: 'nobody has built it yet', path: '/api/no-such-thing', status: 501 },
])('answers $status when $when', async ({ path, token, slug, guest: isGuest, status }) => {
  // Keeps the first part of the real token, which belongs to a real session, and replaces the part
  // after the dot.
  const forged = `${server.token.split('.')[0]}.${'0'.repeat(64)}`
  // The letter x stands for the forged token, since the table is built before the server has
  // started and has a token.
  const answer = await ask('GET', path, {
    token: token === 'x' ? forged : (token ?? (isGuest ? guest : server.token)),
    headers: slug ? { 'X-Workspace-Slug': slug } : {},
  })
  expect(answer.status).toBe(status)
})

it.each([
  {
    what: 'a wrong code',
    path: '/api/auth/verify-code',
    body: { email: 'mira@larkfield.example', code: '1' },
    code: 'code_expired',
  },
  {
    what: 'a wrong password',
    path: '/api/auth/password',
    body: { email: 'mira@larkfield.example', password: 'x' },
    code: 'wrong_password',
  },
  { what: 'a missing title', path: '/api/issues', body: {}, code: 'invalid_field' },
  { what: 'a body that is no JSON', path: '/api/issues', body: '{', code: undefined },
])('answers $what with 400, which signs nobody out', async ({ path, body, code }) => {
  const answer = await ask('POST', path, { body })
  // Compares both values at once, so a failure shows the code next to the status. The body that is
  // no JSON is answered without a code.
  expect([answer.status, answer.body.code]).toEqual([400, code])
})

it('answers the application’s pages and no others', async () => {
  const preflight = await ask('OPTIONS', '/api/issues', { headers: { Origin: 'http://app.localhost' } })
  expect(preflight.headers.get('access-control-allow-origin')).toBe('http://app.localhost')
  expect(preflight.headers.get('access-control-allow-headers')).toContain('X-Workspace-Slug')
  // The second address begins with localhost but belongs to another domain, so comparing just the
  // beginning of the name would let it through.
  expect((await ask('GET', '/api/me', { headers: { Origin: 'https://example.com' } })).status).toBe(403)
  expect((await ask('GET', '/api/me', { headers: { Origin: 'http://localhost.example.com' } })).status).toBe(403)
})

it('refuses a change that was made over an older text, and shows the newer one', async () => {
  const { body: issue } = await ask('POST', '/api/issues', { body: { title: 'First', description: 'one' } })
  const path = `/api/issues/${issue.id}`
  const { body: saved } = await ask('PATCH', path, { body: { description: 'two', description_base: 'one' } })
  expect(saved.revision).toBe(issue.revision + 1)
  // Two ways to be out of date: a description based on the older text, and an older revision for a
  // change that doesn't touch the description.
  for (const body of [
    { description: 'three', description_base: 'one' },
    { title: 'x', expected_revision: issue.revision },
  ]) {
    const refused = await ask('PATCH', path, { body })
    expect([refused.status, refused.body.code, refused.body.current.description]).toEqual([
      409,
      'revision_conflict',
      'two',
    ])
  }
  // Neither of the refused changes has left a trace, not even in the revision.
  expect((await ask('GET', path)).body).toEqual(saved)
})

it('tells every page of each change after it is stored, in order, with the revision of the answer', async () => {
  const [one, two] = [await connect(), await connect()]
  const { body: issue } = await ask('POST', '/api/issues', { body: { title: 'Told' } })
  const { body: comment } = await ask('POST', `/api/issues/${issue.id}/comments`, { body: { content: 'Hello' } })
  const { body: updated } = await ask('PATCH', `/api/issues/${issue.id}`, { body: { title: 'Told twice' } })
  await ask('DELETE', `/api/issues/${issue.id}`)
  // Events arrive apart from the answers. Once the last one is there, the earlier ones can be
  // compared on both pages.
  await Promise.all([one.until('issue:deleted'), two.until('issue:deleted')])
  expect(one.frames).toEqual(two.frames)
  // Leaves out the sign-in and other events that don't concern this issue or its comment.
  const told = one.frames.filter(({ type }) => /^(issue|comment):/.test(type))
  // The deletion carries no revision, so its value is undefined.
  expect(told.map(({ type, payload }) => [type, payload.issue?.revision ?? payload.issue_revision])).toEqual([
    ['issue:created', issue.revision],
    ['comment:created', comment.issue_revision],
    ['issue:updated', updated.revision],
    ['issue:deleted', undefined],
  ])
})

it('tells the workspace that a member has a new name', async () => {
  const page = await connect()
  await ask('PATCH', '/api/me', { body: { name: 'Mira Lind' } })
  expect((await page.until('member:updated')).payload).toMatchObject({ member: { name: 'Mira Lind' } })
})

it('tells nothing of what was refused half-way', async () => {
  const page = await connect()
  const { body: issue } = await ask('GET', '/api/issues/LRK-1')
  // The title alone would be accepted, but an issue can't block itself. The whole change has to be
  // refused, including the title.
  const refused = await ask('PATCH', '/api/issues/LRK-1', { body: { title: 'Half', blocked_by: ['LRK-1'] } })
  expect([refused.status, refused.body.code]).toEqual([422, 'blocker_cycle'])
  expect((await ask('GET', '/api/issues/LRK-1')).body).toEqual(issue)
  // An accepted change serves as a marker. The page gives its first update event, so if the
  // refused one had been announced, its event would be found here instead.
  await ask('PATCH', '/api/issues/LRK-2', { body: { title: 'Whole' } })
  expect((await page.until('issue:updated')).payload.issue?.title).toBe('Whole')
})

it.each([
  { who: 'a guest', token: () => guest },
  { who: 'someone without a session', token: () => 'nobody' },
])('closes the socket of $who', async ({ token }) => {
  // The expression accepts close codes that begin with 44, without fixing the exact one.
  await expect(connect(token())).rejects.toThrow(/closed with 44/)
})

it('can be told to fail, to wait and to be old', async () => {
  const { steering } = server
  // The failure applies to one request. The second one gets its regular answer.
  steering.fail('GET /api/labels', { status: 503, code: 'busy' })
  expect((await ask('GET', '/api/labels')).status).toBe(503)
  expect((await ask('GET', '/api/labels')).status).toBe(200)

  const release = steering.holdAnswers('PATCH /api/issues')
  const held = ask('PATCH', '/api/issues/LRK-1', { body: { priority: 'low' } })
  // Asks until the change is visible, which shows that it was stored while its answer is still
  // held back.
  while ((await ask('GET', '/api/issues/LRK-1')).body.priority !== 'low');
  // The held answer is listed first and would win if it had already arrived. The text wins only
  // while it is still pending.
  expect(await Promise.race([held, Promise.resolve('nothing yet')])).toBe('nothing yet')
  release()
  expect((await held).status).toBe(200)

  steering.withoutRevisions(true)
  expect((await ask('GET', '/api/issues/LRK-1')).body).not.toHaveProperty('revision')
  // Switched back because the server is shared by the whole file.
  steering.withoutRevisions(false)
})
