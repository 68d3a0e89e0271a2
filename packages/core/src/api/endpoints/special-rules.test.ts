/*
 * Runs the API client against a stubbed `fetch` and checks calls whose request or answer gets
 * special treatment. `clientOf` installs the stub and returns a client; what that client sends
 * lands in the shared `requests`, which tests compare with the expected path, workspace or body.
 * Hooks empty that list before a test and reset globals, workspace and config store after it,
 * because these outlive a single test. A request without a prepared answer gets `{}`, which
 * several tests use as their malformed response.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { configStore, resetConfigStore } from '../../config/config-store.ts'
import { setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import { ApiError } from '../api-error.ts'
import { ApiClient } from '../client.ts'

/** Responses by "METHOD /path". A function receives the request. */
type Answers = Record<string, unknown>

let requests: { line: string; workspace: string | null; body: unknown }[]

/**
 * Replaces the global `fetch`, so a second call within one test also redirects clients made
 * earlier. Requests are recorded before the answer is worked out, so they count even if the call
 * then fails.
 */
function clientOf(answers: Answers = {}) {
  vi.stubGlobal('fetch', async (url: string, { method, body, headers }: RequestInit) => {
    const line = `${method} ${decodeURIComponent(url).replaceAll('+', ' ')}`
    requests.push({
      line,
      workspace: (headers as Headers).get('X-Workspace-Slug'),
      body: typeof body === 'string' ? JSON.parse(body) : undefined,
    })
    // A key matches the whole line or the part before the query: "GET /api/issues" answers "GET
    // /api/issues?limit=50" but not "GET /api/issues/i1".
    const key = Object.keys(answers).find((known) => line === known || line.startsWith(`${known}?`))
    const answer = key === undefined ? {} : answers[key]
    // A function runs anew for each request. Answers that are a `Response` need this, since a body
    // can be read only once.
    const given: unknown = typeof answer === 'function' ? answer() : answer
    return given instanceof Response ? given : Response.json(given)
  })
  return new ApiClient('')
}

beforeEach(() => {
  requests = []
})
afterEach(() => {
  vi.unstubAllGlobals()
  setCurrentWorkspace(null, null)
  resetConfigStore()
})

const lines = () => requests.map(({ line }) => line)
const issue = { id: 'i1', identifier: 'QRV-1', title: 'One' }

describe('a list of issues', () => {
  // The zero offset, the blank search and the empty metadata are left out, while `sort_by` and
  // `sort_direction` travel as `sort` and `direction`.
  it('sends only what narrows it', async () => {
    await clientOf().listIssues({
      offset: 0,
      limit: 50,
      q: '  ',
      statuses: ['todo', 'done'],
      assignee_filters: [{ type: 'agent', id: 'a1' }],
      include_no_assignee: true,
      properties: { p1: ['x'] },
      metadata: {},
      sort_by: 'title',
      sort_direction: 'asc',
    })
    expect(lines()).toEqual([
      'GET /api/issues?limit=50&statuses=todo,done&assignee_filters=agent:a1&include_no_assignee=true&properties={"p1":["x"]}&sort=title&direction=asc',
    ])
  })

  // The answer doesn't repeat `created_by_user_id`, which marks a server that ignored it, so the
  // client asks again with `creator_id`. The empty `ids` must stay in both bodies as an empty
  // string.
  it('asks an older server once more by the filter that it knows', async () => {
    await clientOf({ 'POST /api/issues/query': { issues: [issue], total: 1 } }).listIssues({
      ids: [],
      created_by_user_id: 'u1',
    })
    expect(requests.map(({ line, body }) => [line, body])).toEqual([
      ['POST /api/issues/query', { ids: '', created_by_user_id: 'u1' }],
      ['POST /api/issues/query', { ids: '', creator_id: 'u1' }],
    ])
  })

  it('is asked for once when the server repeats the filter', async () => {
    const answers = { 'GET /api/issues': { issues: [issue], total: 1, created_by_user_id: 'u1' } }
    const page = await clientOf(answers).listIssues({ created_by_user_id: 'u1' })
    expect([requests.length, page.issues.length]).toEqual([1, 1])
  })
})

describe('creating an issue with custom properties', () => {
  const able = { 'GET /api/config': { issue_create_properties_supported: true } }
  const input = { title: 'One', properties: { p1: 'x' } }

  it('stays in the workspace in which it began', async () => {
    setCurrentWorkspace('acme', 'w1')
    // Switches the workspace while the support check is still being answered. The creation that
    // follows must still carry "acme", or the issue would land in "other".
    const client = clientOf({
      'GET /api/config': () => {
        setCurrentWorkspace('other', 'w2')
        return { issue_create_properties_supported: true }
      },
      'POST /api/issues': { ...issue, properties: { p1: 'x' } },
    })
    await client.createIssue(input)
    expect(requests.map(({ line, workspace }) => [line, workspace])).toEqual([
      ['GET /api/config', 'acme'],
      ['POST /api/issues', 'acme'],
    ])
  })

  // The config answer is `{}`, so support isn't confirmed and the client must stop before the
  // POST.
  it('creates nothing where the server would drop them', async () => {
    await expect(clientOf().createIssue(input)).rejects.toThrow('does not support atomic custom properties')
    expect(lines()).toEqual(['GET /api/config'])
  })

  // The issue exists by then, so the error has to name it instead of reporting a plain failure.
  it('says so when the created issue lacks them', async () => {
    await expect(clientOf({ ...able, 'POST /api/issues': issue }).createIssue(input)).rejects.toThrow(
      'Issue QRV-1 was created, but',
    )
  })
})

describe('a change of many issues', () => {
  const change = (answer: unknown, ops?: { labels: unknown }) =>
    clientOf({ 'POST /api/issues/batch-update': answer }).batchUpdateIssues(['i1'], { priority: 'high' }, ops)

  // An unreadable body or a count that isn't a number gives zero with `unconfirmed`, not an error,
  // as the change may have taken place. A null `results` leaves a valid count intact.
  it.each([
    { answer: () => new Response('<html>'), result: { updated: 0, unconfirmed: true } },
    { answer: { updated: 'one' }, result: { updated: 0, unconfirmed: true } },
    { answer: { updated: 1, results: null }, result: { updated: 1 } },
  ])('reads %j as what it can vouch for', async ({ answer, result }) => {
    await expect(change(answer)).resolves.toEqual(result)
  })

  // A readable count without any word on the labels is a failure. If the count itself is
  // unreadable, nothing is known, so the result stays unconfirmed even with labels.
  it('fails when an older server passed over the labels', async () => {
    await expect(change({ updated: 1 }, { labels: { add: ['l1'] } })).rejects.toThrow('labels or properties')
    await expect(change({ updated: 'one' }, { labels: { add: ['l1'] } })).resolves.toMatchObject({ unconfirmed: true })
  })
})

// Each call gets `{}` with status 200. `ApiError` is reserved for refusals by the server, so code
// that inspects it must not meet one here.
it.each([
  { call: 'getIssue', run: (api: ApiClient) => api.getIssue('QRV-12'), message: 'returned a malformed issue' },
  { call: 'listWorkspaces', run: (api: ApiClient) => api.listWorkspaces(), message: 'Could not load the workspaces' },
  { call: 'moveDoc', run: (api: ApiClient) => api.moveDoc('d1', null), message: 'Malformed document response' },
  { call: 'startOIDCBinding', run: (api: ApiClient) => api.startOIDCBinding('/me'), message: 'URL is missing' },
])('$call fails on an unusable answer, and not as if the server had refused', async ({ run, message }) => {
  // Turns the rejection into a value, so that both its message and its class can be checked.
  const failure = await run(clientOf()).catch((error: unknown) => error)
  expect(failure).toMatchObject({ message: expect.stringContaining(message) })
  expect(failure).not.toBeInstanceOf(ApiError)
})

describe('a sub-issue from a comment', () => {
  const create = (status: number) =>
    clientOf({
      'POST /api/comments/c1/sub-issues': () => Response.json({ code: 'source_issue_deleted' }, { status }),
    }).createCommentSubIssue('c1', { mode: 'manual', capture_token: 't', issue: { title: 'One' } })

  // Both statuses come with the same body. For 405 the client puts its own code in place of the
  // server's, while 409 keeps the one that was sent.
  it.each([
    { status: 405, code: 'source_context_server_unsupported' },
    { status: 409, code: 'source_issue_deleted' },
  ])('fails with $code when the server answers $status', async ({ status, code }) => {
    await expect(create(status)).rejects.toMatchObject({ status, body: { code } })
  })
})

// Compares the body of the first request only. Bodies that aren't strings are recorded as
// undefined, which is what the ticket case expects.
it.each([
  {
    what: 'a live ticket without state has no body',
    run: (api: ApiClient) => api.createIssueCollabTicket('i1'),
    sent: undefined,
  },
  {
    what: 'an empty passage still starts a discussion about it',
    // Presence of `anchorQuote` decides, not its length: an empty one still sends all three anchor
    // fields.
    run: (api: ApiClient) => api.createDocComment('d1', { content: 'Hm', anchorQuote: '' }),
    sent: { content: 'Hm', anchor_quote: '', anchor_prefix: '', anchor_suffix: '' },
  },
  {
    what: 'an answer to a discussion has no passage',
    run: (api: ApiClient) => api.createDocComment('d1', { content: 'Hm', parentId: 'c1' }),
    sent: { content: 'Hm', parent_id: 'c1' },
  },
  {
    what: 'empty lists stay out of a comment',
    run: (api: ApiClient) => api.createComment('i1', 'Hi', undefined, null, [], ['a1']),
    sent: { content: 'Hi', type: 'comment', suppress_agent_ids: ['a1'] },
  },
  {
    what: 'an edit takes all attachments off, and may start from an empty text',
    // Unlike in a new comment, an empty attachment list is sent, since here it means removal. The
    // empty base text and revision 0 are values too, so a truthiness check would lose them.
    run: (api: ApiClient) => api.updateComment('c1', 'Hi', [], undefined, '', 0),
    sent: { content: 'Hi', attachment_ids: [], content_base: '', expected_revision: 0 },
  },
])('$what', async ({ run, sent }) => {
  // Several of these calls may reject the `{}` answer; only what was sent matters here.
  await run(clientOf()).catch(() => {})
  expect(requests[0]?.body).toEqual(sent)
})

it('keeps direction marks, long numbers and names such as "__proto__" in what an agent wants to send', async () => {
  // Written as raw text because a JavaScript object would already have rounded the long number and
  // turned 1e999 into Infinity. Both must arrive as strings with their digits unchanged, whereas
  // 1.0 may become 1.
  const json = String.raw`{"title":"Pay 12\u202e34","account":12345678901234567890,"limit":1e999,"code":"e123","amount":1.0,"__proto__":"x"}`
  const body = `{"requests":[{"id":"a","arguments":${json}}]}`
  const { requests: received } = await clientOf({ 'GET /api/app-requests': () => new Response(body) }).listAppRequests()
  expect(JSON.stringify(received[0]?.arguments)).toBe(
    '{"title":"Pay 12\u202e34","account":"12345678901234567890","limit":"1e999","code":"e123","amount":1,"__proto__":"x"}',
  )
})

// In contrast to the list of issues, the empty search and the zero offset stay in the query.
it('sends empty wakeup filters too', async () => {
  await clientOf()
    .listWorkspaceWakeups({ scope: 'all', search: '', offset: 0 })
    .catch(() => {})
  expect(lines()).toEqual(['GET /api/issue-wakeups?scope=all&search=&offset=0'])
})

it('saves conversation starters only where the server keeps them', async () => {
  const client = clientOf({ 'PATCH /api/agents/a1': { id: 'a1' } })
  await expect(client.updateAgent('a1', { conversation_starters: [] })).rejects.toThrow('conversation starters')
  // The refusal must come before any request. Once the config store reports support, the same call
  // goes through.
  expect(requests).toEqual([])
  configStore.getState().setAgentConversationStartersSupported(true)
  await expect(client.updateAgent('a1', { conversation_starters: [] })).resolves.toMatchObject({ id: 'a1' })
})
