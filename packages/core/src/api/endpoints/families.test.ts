/*
 * Runs the endpoint families through a real `ApiClient` on a fake `fetch`, and checks both the
 * requests they send and what valid, invalid and refused responses become. `client` installs the
 * fake and must run before the call under test. The fake records each request in the shared list
 * `asked`, which is emptied before each test, so clients made within one test add to the same
 * list. Most cases are table rows of a call and its expected result. The archive test only builds
 * a query and sends nothing.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { z } from 'zod'
import { createLogger } from '../../logger.ts'
import { setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import type { InboxFilters } from '../../inbox/filters/inbox-filters.ts'
import { ApiClient } from '../client.ts'
import { endpointFamilies } from '../endpoints.ts'
import type { Http } from '../http.ts'
import { setSchemaLogger } from '../parse.ts'
import { archivedInboxQuery } from '../../inbox/filters/archived-inbox-query.ts'
import { AgentTaskListSchema } from './tasks.ts'
import { wordlessFailure } from '../wordless-failure.ts'
import { PreviewTooLargeError, PreviewUnsupportedError } from './attachments.ts'

/**
 * `line` is the method and the URL, and `body` is already decoded, so that tests can compare plain
 * values.
 */
type Asked = { line: string; headers: Headers; body: unknown }
let asked: Asked[]

/**
 * A client with a fake server. `answer` is the body of every response, or a function that returns one for each request.
 */
function client(answer: unknown = {}) {
  // Stands in for the global `fetch`, so the client's own handling of URLs, headers and errors is
  // tested too.
  vi.stubGlobal('fetch', async (url: string, { method = 'GET', body, headers }: RequestInit) => {
    const request = { line: `${method} ${url}`, headers: new Headers(headers), body: readable(body) }
    asked.push(request)
    // Awaited so that a function can return a rejected promise, which makes `fetch` itself fail
    // like a lost connection.
    const given: unknown = typeof answer === 'function' ? await answer(request) : answer
    // A `Response` is passed on as it is, and anything else becomes a JSON response with status
    // 200. The body of a `Response` can be read only once, so a test with several requests has to
    // give a function that makes a new one.
    return given instanceof Response ? given : Response.json(given)
  })
  // With an empty base URL, recorded lines start at the path.
  return new ApiClient('')
}
/**
 * Decodes JSON text and form data. Other bodies, including a missing one, become undefined, and of
 * repeated form fields only the last is kept.
 */
const readable = (body: unknown) =>
  typeof body === 'string' ? JSON.parse(body) : body instanceof FormData ? Object.fromEntries(body) : undefined

/**
 * Tests wrap this in a function where `client` needs it per request: `() => refused(404)` refuses
 * each one with a new response.
 */
const refused = (status: number, body: unknown = {}) => Response.json(body, { status })
const warnings = vi.fn<(message: string, about?: unknown) => void>()

beforeEach(() => {
  asked = []
  warnings.mockClear()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Only `warn` is replaced, so that a test can inspect the warnings about invalid responses.
  setSchemaLogger({ ...createLogger('test'), warn: warnings })
})
// Undoes what outlives a single test: the fake `fetch`, the spies, the fake timers of the Codex
// tests, and the current workspace, which would otherwise add its header to later requests.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.useRealTimers()
  setCurrentWorkspace(null, null)
})

/**
 * Takes the client as an argument because the tables are built before any test has created one.
 */
type Call = (api: ApiClient) => Promise<unknown>

describe('what is sent', () => {
  // A row without a body expects that none was sent. The rows also fix which zeros count: `days:
  // 0` and the offset of deliveries are left out of the query, but `page: 0` and the offset of
  // DingTalk groups are sent. An id such as `a/b` must arrive as `a%2Fb`, or it would add a path
  // segment.
  it.each<[line: string, call: Call, body?: unknown]>([
    ['GET /api/runtimes?', (api) => api.listRuntimes()],
    ['GET /api/runtimes/r1/usage?', (api) => api.getRuntimeUsage('r1', { days: 0, tz: '' })],
    ['POST /api/runtimes/r1/models?force=true', (api) => api.initiateListModels('r1', { force: true })],
    [
      'GET /api/dash/daily?days=7&tz=Europe%2FParis',
      (api) => api.fetchDashboardRows('/api/dash/daily', { days: 7, tz: 'Europe/Paris' }, z.array(z.string()), 'daily'),
    ],
    ['GET /api/agents/a1/tasks?limit=200', (api) => api.listAgentTasksPage('a1')],
    ['GET /api/working-agents', (api) => api.getWorkspaceWorkingAgents()],
    [
      'GET /api/working-agents?type=issue&scope=mine&relation=created',
      (api) => api.getWorkspaceWorkingAgents('issue', 'created', 'i1'),
    ],
    ['GET /api/working-agents?parent=i1', (api) => api.getWorkspaceWorkingAgents('', null, 'i1')],
    [
      'GET /api/issues/i1/task-runs?scope=subtree&view=timeline',
      (api) => api.listTasksByIssue('i1', true, { view: 'timeline' }),
    ],
    ['POST /api/tasks/t1/cancel', (api) => api.cancelTaskById('t1')],
    [
      'POST /api/tasks/t1/cancel?expected_status=queued&chat_session_id=c1&queue_action=edit',
      (api) => api.cancelTaskById('t1', { queuedAction: 'edit', sessionId: 'c1' }),
    ],
    ['GET /api/chat/sessions/c1/messages/page?limit=50', (api) => api.listChatMessagesPage('c1')],
    [
      'GET /api/chat/sessions/c1/messages/page?limit=20&before_created_at=t&before_id=m1',
      (api) => api.listChatMessagesPage('c1', { limit: 20, before: { created_at: 't', id: 'm1' } }),
    ],
    ['GET /api/projects?', (api) => api.listProjects()],
    ['GET /api/projects/p1/activity', (api) => api.listProjectActivity('p1')],
    ['GET /api/properties?include_usage=false', (api) => api.listProperties()],
    ['GET /api/properties?include_archived=true', (api) => api.listProperties(true, { includeUsage: true })],
    ['GET /api/quick-actions', (api) => api.listQuickActions({ includeArchived: false })],
    ['GET /api/skills/s1/labels', (api) => api.listLabelsForResource('skill', 's1')],
    [
      'GET /api/autopilots/a1/deliveries?limit=20',
      (api) => api.listAutopilotDeliveries('a1', { limit: 20, offset: 0 }),
    ],
    [
      'GET /api/workspaces/w1/github/installations/g1/repositories?page=0',
      (api) => api.listGitHubInstallationRepositories('w1', 'g1', { page: 0 }),
    ],
    ['GET /api/workspaces/w1/dingtalk/groups?offset=0', (api) => api.listDingTalkGroups('w1', { offset: 0 })],
    ['GET /api/workspaces/w1/dingtalk/groups', (api) => api.listDingTalkGroups('w1')],
    [
      'PUT /api/issue-workflows/w1/handoffs/a%2Fb',
      (api) => api.setWorkflowHandoff('w1', 'a/b', { handler: { type: 'none' }, instructions: '' }, 'p1'),
      { handler: { type: 'none' }, instructions: '', copy_for_project_id: 'p1' },
    ],
    ['POST /api/workspaces/w1/weixin/logins/l1/poll', (api) => api.pollWeixinLogin('w1', 'l1'), { verify_code: '' }],
    [
      'PUT /api/workspaces/w1/plugins/i1/mcp/h1/tools',
      (api) => api.approvePluginMCPTools('w1', 'i1', 'h1', []),
      { tools: [] },
    ],
    [
      'POST /api/workspaces/w1/qoder/environments',
      (api) => api.listQoderEnvironments('w1', 'secret', 'u'),
      { qoder_token: 'secret', base_url: 'u' },
    ],
  ])('%s', async (line, call, body) => {
    // The fake answers `{}`, so each call in the table must also get by with an empty object.
    await call(client())
    expect(asked[0]).toMatchObject({ line, body })
  })

  it('steers the running answer unless the message is to wait, and names files only when there are any', async () => {
    const api = client({ message_id: 'm1' })
    await api.sendChatMessage('c1', 'Hello')
    await api.sendChatMessage('c1', 'Then this', ['f1'], { queue: true })
    // The first message must have no `attachment_ids` key, not even an empty list: `toEqual` would
    // report one in the parsed JSON.
    expect(asked.map(({ body }) => body)).toEqual([
      { content: 'Hello', steer: true },
      { content: 'Then this', steer: false, attachment_ids: ['f1'] },
    ])
  })

  it('names another workspace only where one is given', async () => {
    // The current workspace is the default for the header. The first call overrides it for one
    // request, and the second shows that the override didn't stick.
    setCurrentWorkspace('here', 'w1')
    const api = client()
    await api.getNotificationPreferences('there')
    await api.getNotificationPreferences()
    expect(asked.map(({ headers }) => headers.get('X-Workspace-Slug'))).toEqual(['there', 'here'])
  })

  it('gives each replay of a delivery a key of its own', async () => {
    const api = client()
    await api.replayAutopilotDelivery('a1', 'd1')
    await api.replayAutopilotDelivery('a1', 'd1')
    const keys = asked.map(({ headers }) => headers.get('Idempotency-Key'))
    expect(new Set(keys).size).toBe(2)
    // The size alone doesn't prove two keys, because one missing header would count as a distinct
    // null.
    expect(keys).not.toContain(null)
  })

  // Removing a queued message needs its session. The call must reject before any request, since a
  // plain cancellation would do something else.
  it('cancels nothing when it does not know where the message waits', async () => {
    await expect(client().cancelTaskById('t1', { queuedAction: 'remove' })).rejects.toThrow('sessionId is required')
    expect(asked).toEqual([])
  })
})

describe('what an answer becomes', () => {
  // The paging fields that the client has to add when an older server returns a bare list of
  // messages.
  const page = { messages: [], limit: 50, has_more: false, next_cursor: null }
  // `'no'` is valid JSON of a wrong shape, and `{}` lacks the required fields. In the row about
  // the older server, the path with `/page` gets a 404, so the client asks again without it and
  // wraps the bare list in a page. In the last row, a concurrency of 1.5 becomes 3 and a timeout
  // of 0 becomes 60.
  it.each<[what: string, call: Call, answer: unknown, becomes: unknown]>([
    ['an unreadable list is empty', (api) => api.listSkills(), 'no', []],
    [
      'a switched runtime counts as bound',
      (api) => api.switchAgentBuilderRuntime('s1', { runtime_id: 'r2' }),
      'no',
      { runtime_id: 'r2' },
    ],
    [
      'a hook that answered oddly has run',
      (api) => api.invokePluginHook('i1', 'h1', { trigger: 'manual' }),
      'no',
      { status: 'ok', hook_key: 'h1', trigger: 'manual', latency_ms: 0, attempts: 1 },
    ],
    [
      'models that never came end the polling',
      (api) => api.getListModelsResult('r1', 'q1'),
      {},
      { id: 'q1', runtime_id: 'r1', status: 'failed' },
    ],
    [
      'an unreadable command has failed',
      (api) => api.stopIssueEnvironment('i1', 'e1'),
      {},
      { id: '', action: 'stop', status: 'failed', output: null },
    ],
    ['a delivery keeps its ids', (api) => api.getAutopilotDelivery('a1', 'd1'), 0, { id: 'd1', autopilot_id: 'a1' }],
    ['an unreadable schedule is invalid', (api) => api.cronPreview({ expr: '*', tz: 'UTC' }), {}, { valid: false }],
    [
      'the first page of an older server is the whole chat',
      (api) => api.listChatMessagesPage('c1'),
      ({ line }: Asked) => (line.includes('/page') ? refused(404) : [{ id: 'm1', role: 'user' }]),
      { ...page, messages: [{ id: 'm1', role: 'user', content: '' }] },
    ],
    ['an older server has no plugins', (api) => api.listPluginInstallations('w1'), () => refused(404), { plugins: [] }],
    [
      'an older server has no quick actions',
      (api) => api.listQuickActions(),
      () => refused(404),
      { quick_actions: [] },
    ],
    [
      'hidden groups are no groups',
      (api) => api.listDingTalkGroups('w1'),
      () => refused(403),
      { groups: [], bot_identities: {} },
    ],
    [
      'a wrong number of the hosted agents is the usual one',
      (api) => api.getQoderConnection('w1'),
      { name: 'Q', max_concurrency: 1.5, run_timeout_minutes: 0, has_token: true },
      { name: 'Q', maxConcurrency: 3, runTimeoutMinutes: 60, hasToken: true, repositories: [] },
    ],
  ])('%s', async (_what, call, answer, becomes) => {
    // Rows list only the fields that matter, because `toMatchObject` ignores additional ones.
    // Arrays must still have the same length, so `[]` matches only an empty list.
    expect(await call(client(answer))).toMatchObject(becomes as object)
  })

  // The counterpart to the fallbacks above. `listSkills` fails here only because a valid response
  // is required, and a 404 for a page with a cursor is passed on: loading the whole chat instead
  // would repeat messages that are already shown.
  it.each<[message: string, call: Call, answer: unknown]>([
    ['Invalid skill list response', (api) => api.listSkills({ requireValidResponse: true }), 'no'],
    ['Invalid task cancellation response', (api) => api.cancelTask('i1', 't1'), {}],
    ['invalid send chat message response', (api) => api.sendChatMessage('c1', 'Hi'), {}],
    ['Malformed response from POST /api/apps/team/connect', (api) => api.connectApp('team', 'mail'), {}],
    // With an empty list as fallback, the next save would delete the agent's apps.
    ['Invalid agent apps response', (api) => api.listAgentApps('a1'), {}],
    ['Invalid apps overview response', (api) => api.getAppsOverview(), { team: [], personal: [] }],
    [
      'No page',
      (api) => api.listChatMessagesPage('c1', { before: { created_at: 't', id: 'm' } }),
      () => refused(404, { error: 'No page' }),
    ],
    ['Not for you', (api) => api.listAgentDingTalkGroups('a1'), () => refused(403, { error: 'Not for you' })],
  ])('or fails with "%s"', async (message, call, answer) => {
    await expect(call(client(answer))).rejects.toThrow(message)
  })

  // After a write, undefined says that the result is unknown. An empty list would claim that
  // nothing is left.
  it.each<[what: string, call: Call]>([
    ["an agent's apps", (api) => api.updateAgentApps('a1', { apps: [] })],
    ["an issue's pull requests", (api) => api.unlinkIssuePullRequest('i1', 'p1')],
  ])('or leaves open what became of %s after a write', async (_what, call) => {
    expect(await call(client({}))).toBeUndefined()
  })

  it('reads a run strictly where a wrong value would show another run', () => {
    // Parses a list of one run. If that run is refused, the whole parse fails and `read` returns
    // undefined.
    const read = (task: object) => AgentTaskListSchema.safeParse([task]).data?.[0]
    // A wrong `squad_id` is dropped, a missing status becomes "cancelled", and a field that the
    // schema doesn't know is kept.
    expect(read({ id: 't1', squad_id: 5, result: { pr: 1 }, new_field: 1 })).toEqual(
      expect.objectContaining({ id: 't1', status: 'cancelled', started_at: null, squad_id: undefined, new_field: 1 }),
    )
    // A null agent is refused, although the run above passes without the field.
    expect(read({ id: 't1', agent_id: null })).toBeUndefined()
  })

  it('tells a missing count of unpriced tokens from none, or the run would seem free', () => {
    const usage = [{ input_tokens: 5, output_tokens: null, uncosted_input_tokens: null }, { uncosted_input_tokens: 0 }]
    const [run] = AgentTaskListSchema.parse([{ id: 't1', usage }])
    // Null becomes 0 for the ordinary count but undefined for the unpriced one, while a real 0
    // stays 0.
    expect(run?.usage).toMatchObject([
      { input_tokens: 5, output_tokens: 0, uncosted_input_tokens: undefined },
      { uncosted_input_tokens: 0 },
    ])
  })

  it('reads a chat message whose lists are null as one without them', async () => {
    const messages = [
      { id: 'm1', attachments: null, quick_actions: null },
      { id: 'm2', quick_actions: [{}] },
    ]
    // Null lists become undefined, but an action without fields is kept and filled with defaults.
    expect((await client({ messages }).listChatMessagesPage('c1')).messages).toMatchObject([
      { id: 'm1', attachments: undefined, quick_actions: undefined },
      { id: 'm2', quick_actions: [{ label: '', prompt: '', primary: false }] },
    ])
  })

  it('finds the next page of runs in a header, and reports an interrupted response as unreachable', async () => {
    const headers = { 'X-Agent-Tasks-Next-Cursor': 'next' }
    expect(await client(() => Response.json([{ id: 't1' }], { headers })).listAgentTasksPage('a1')).toMatchObject({
      tasks: [{ id: 't1' }],
      nextCursor: 'next',
    })
    // Without the header there is no next page, and the cursor is null rather than undefined.
    expect(await client([]).listAgentTasksPage('a1')).toEqual({ tasks: [], nextCursor: null })
    // The status and headers arrive, and reading the body then fails. That is a different path
    // from a `fetch` that rejects.
    const interrupted = new ReadableStream({ start: (body) => body.error(new TypeError('network error')) })
    const failure = client(new Response(interrupted)).listAgentTasksPage('a1')
    expect(wordlessFailure(await failure.catch((error: unknown) => error))).toBe('unreachable')
  })

  /** An invalid response must end in a fallback or in an error with a message. */
  it.each(endpointFamilies.map((family) => [family.name, family] as const))('%s bear any answer', async (_, family) => {
    // Makes a new response for each call because a body can be read only once. HTML fails as JSON,
    // as the page of a proxy would.
    const unreadable = async () => new Response('<html>')
    const http = {
      // `fetch` returns a parsed body, so the unreadable answer is a plain string here, while
      // `fetchRaw` returns a whole response.
      fetch: async () => '<html>',
      fetchRaw: unreadable,
      getBaseUrl: () => '',
      getToken: () => null,
      authHeaders: () => ({}),
    } as Partial<Http> as Http
    // Covers methods that call the global `fetch` directly instead of going through `http`.
    vi.stubGlobal('fetch', unreadable)
    // Goes through whatever the family returns, so a new endpoint is tested without being added
    // here.
    for (const [name, method] of Object.entries(family(http) as Record<string, (...args: unknown[]) => unknown>)) {
      // These must return a complete record, or fail with a message that says what is invalid.
      if (['createDocComment', 'resolveDocComment', 'unresolveDocComment'].includes(name)) continue
      // Calling the method inside `then` turns a synchronous throw into a rejection too. The
      // result is the error, or undefined if the call succeeded.
      const failureOf = (...args: unknown[]) =>
        Promise.resolve()
          .then(() => method(...args))
          .then(
            () => undefined,
            (error: unknown) => error,
          )
      // Some fallbacks repeat an id from the arguments, others a record.
      const failures = [await failureOf('x', 'x', 'x'), await failureOf('x', { runtime_id: 'x' })]
      // A `ZodError` for both sets of arguments means that the raw schema error got out, for
      // example because a fallback doesn't satisfy its own schema. A success or another kind of
      // error with either set is enough to pass.
      const refusesItself = failures.every((failure) => failure instanceof z.ZodError)
      expect(refusesItself, `${name} falls back to what its own schema refuses`).toBe(false)
    }
  })
})

describe('a plugin', () => {
  it('is called by its own paths, with the issue for its context alone', async () => {
    const api = client()
    await api.callPluginAction('p1', { method: 'GET', path: '/context', issueId: 'i 1' })
    await api.callPluginAction('p1', { method: 'POST', path: '/comments?draft=1', issueId: 'i1', body: { text: 'a' } })
    // The issue is added to the query of `/context`, where the space in `i 1` becomes `+`. The
    // comment request has an issue too, but its URL and body must not mention it.
    expect(asked.map(({ line, body }) => [line, body])).toEqual([
      ['GET /api/plugin-bridge/v1/context?issue_id=i+1', undefined],
      ['POST /api/plugin-bridge/v1/comments?draft=1', { text: 'a' }],
    ])
    // The installation is named in a header, not in the path.
    expect(asked[0]?.headers.get('X-Quorvel-Plugin-Installation')).toBe('p1')
  })

  // URL parsers read `%2e` as a dot and a backslash as a slash, and they drop tabs, so a search
  // for `../` wouldn't find all of these. `-admin/keys` has no leading slash and would extend the
  // last segment of the bridge's own path. `%j` prints the paths as JSON, which makes the tab
  // visible.
  it.each([
    '/../../me',
    '/x/%2E%2e/%2e./../workspaces',
    '/..\\..\\me',
    '/.\t./../me',
    '/..%2f..%2fme',
    '-admin/keys',
    '',
  ])('cannot leave its bridge by %j', async (path) => {
    await expect(client().callPluginAction('p1', { method: 'DELETE', path })).rejects.toThrow('outside its bridge')
    // The path must be refused before anything is sent.
    expect(asked).toEqual([])
  })
})

describe('files', () => {
  const file = new File(['a'], 'a.txt')

  it('an upload counts once the server has named the file', async () => {
    const api = client({ id: 'f1', filename: 'a.txt' })
    expect(await api.uploadFile(file, { issueId: 'i1' })).toMatchObject({ id: 'f1' })
    expect(asked[0]).toMatchObject({ line: 'POST /api/upload-file', body: { issue_id: 'i1' } })
    // A status of 200 isn't enough: a response without the file's id counts as a failed upload.
    await expect(client('ok').uploadFile(file)).rejects.toThrow('did not confirm the file')
    // The server's own message is preferred, and the status stays on the error. The empty response
    // below leaves only the status to report.
    await expect(client(() => refused(413, { error: 'Too big' })).uploadFile(file)).rejects.toMatchObject({
      message: 'Too big',
      status: 413,
    })
    await expect(client(() => new Response('', { status: 500 })).uploadFile(file)).rejects.toThrow('Upload failed: 500')
    const lost = client(() => Promise.reject(new TypeError('Failed to fetch'))).uploadFile(file)
    expect(wordlessFailure(await lost.catch((error: unknown) => error))).toBe('unreachable')
  })

  it('a text that can not be previewed says why', async () => {
    expect(await client(() => new Response('# Hi')).getAttachmentTextContent('f1')).toMatchObject({ text: '# Hi' })
    // The two statuses become separate error classes, so that a caller can tell a file that is too
    // large from a type without a preview.
    await expect(client(() => refused(413)).getAttachmentTextContent('f1')).rejects.toThrow(PreviewTooLargeError)
    await expect(client(() => refused(415)).getAttachmentTextContent('f1')).rejects.toThrow(PreviewUnsupportedError)
  })

  // A response can have status 200 and still be a failure, as when the skill was skipped or has no
  // usable fields. If a refusal has both `error` and `reason`, the reason is shown.
  it.each<[what: string, answer: unknown, becomes: string]>([
    ['the skill', { status: 'created', skill: { id: 's1', name: 'Review' } }, 'Review'],
    ['the reason why it was skipped', { status: 'skipped', reason: 'Name taken' }, 'Name taken'],
    ['a plain failure without a usable skill', { status: 'created', skill: {} }, 'Import failed'],
    [
      'the reason of a refusal',
      () => refused(422, { error: 'Bad request', reason: 'No SKILL.md in it' }),
      'No SKILL.md in it',
    ],
  ])('a skill archive gives %s', async (_what, answer, becomes) => {
    const imported = client(answer).importSkillArchive(new Blob(['zip']))
    // Reduces both outcomes to one string, the skill's name or the error's message, so that one
    // table covers them.
    expect(
      await imported.then(
        ({ name }) => name,
        (error: Error) => error.message,
      ),
    ).toBe(becomes)
    // A `Blob` has no name, so the client has to supply one for the form.
    expect(asked[0]?.body).toMatchObject({ file: { name: 'skill.zip' } })
  })
})

describe('unread marks', () => {
  it('come from all pages, and end when the server repeats itself', async () => {
    // This server never stops offering the cursor `b+c`. The client asks without a cursor, then
    // with `b+c`, and must stop when it gets the same one again, or it would loop forever. The
    // plus has to be sent as `%2B`, because a query reads a bare one as a space.
    const api = client(({ line }: Asked) => ({
      items: [{ issue_id: line }],
      next_cursor: 'b+c',
    }))
    expect(await api.listIssueUnread()).toEqual([
      { issue_id: 'GET /api/issues/unread' },
      { issue_id: 'GET /api/issues/unread?cursor=b%2Bc' },
    ])
  })
})

describe('the archive', () => {
  it('is asked by a query that stays the same all day', () => {
    const filters: InboxFilters = {
      unreadOnly: true,
      types: ['review', 'comment'],
      actors: [],
      received: 'last_7_days',
      statuses: ['todo'],
      priorities: [],
      agent: 'idle',
      projects: [],
      assignees: [],
      labels: [],
      dueDates: ['overdue'],
      negated: ['type', 'label'],
    }
    // Months count from 0, so this is 9 March. Seven days including today start at local midnight
    // on 3 March. The types are sorted, and `label` disappears from `negated` because no labels
    // are selected.
    const morning = archivedInboxQuery(filters, new Date(2026, 2, 9, 8))
    expect(morning).toEqual({
      types: 'comment,review',
      statuses: 'todo',
      due_dates: 'overdue',
      negated: 'type',
      today: '2026-03-09',
      received_after: new Date(2026, 2, 3).toISOString(),
      unread_only: 'true',
    })
    // Fourteen hours later on the same day, the query must be equal, so no time of day may get
    // into it.
    expect(archivedInboxQuery(filters, new Date(2026, 2, 9, 22))).toEqual(morning)
  })
})

describe('a question to a Codex host', () => {
  const ask = (answers: unknown[]) => {
    // Must come before the request, so that the waits between the polls use the fake clock.
    vi.useFakeTimers()
    // The POST gets an id, and each later request takes the next answer from the front of the
    // array. When none are left, `{}` means that the host hasn't answered yet.
    const api = client(({ line }: Asked) => (line.startsWith('POST') ? { id: 'q1' } : (answers.shift() ?? {})))
    return api.requestCodexSession('r1', { action: 'list' }, z.object({ data: z.array(z.string()) }))
  }

  it('is asked again each second until the answer is there', async () => {
    const answer = ask([{}, {}, { result: { data: { data: ['t'] } } }])
    await vi.advanceTimersByTimeAsync(1999)
    // By now there are the POST and the polls at 0 and 1000 ms. The third poll, which gets the
    // result, comes at 2000 ms.
    expect(asked).toHaveLength(3)
    await vi.advanceTimersByTimeAsync(1)
    expect(await answer).toEqual({ data: ['t'] })
  })

  // The failures are an error from the host, data that doesn't fit the caller's schema, and a host
  // that never answers.
  it.each<[message: string, answers: unknown[]]>([
    ['Thread is busy', [{ result: { error: 'Thread is busy' } }]],
    ['Invalid Codex session data', [{ result: { data: 5 } }]],
    ['No response from the Codex host', []],
  ])('fails with "%s"', async (message, answers) => {
    // The handler is attached before the clock moves. Otherwise the promise would reject during
    // the advance with nothing to catch it.
    const failure = ask(answers).catch((error: Error) => error.message)
    // Long enough for the client to give up on a host that never answers.
    await vi.advanceTimersByTimeAsync(36_000)
    expect(await failure).toContain(message)
  })
})

it('names an endpoint in its warnings without the ids', async () => {
  // Has the 36 characters that the environment endpoints look for when they remove ids. The second
  // call uses the short id `r1`, and its label must still say `:id`.
  const id = '0b0f7d3e-5f0a-4d6c-9a51-3f6f0c1a2b3c'
  await client('no').stopIssueEnvironment(id, id)
  await client('no').getRuntimeUsage('r1')
  expect(warnings.mock.calls.map(([, about]) => (about as { endpoint: string }).endpoint)).toEqual([
    'POST /api/issues/:id/environments/:id/stop',
    'GET /api/runtimes/:id/usage',
  ])
})
