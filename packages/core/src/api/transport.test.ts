import { MutationObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { noopLogger, type Logger } from '../logger.ts'
import { runMutation } from '../cache/run-mutation.ts'
import { createQueryClient } from '../platform/query-client.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { ApiError } from './api-error.ts'
import { ApiClient } from './client.ts'
import { CSRF_REJECTED_ERROR } from './csrf.ts'
import { setApiRequestObserver } from './request-observer.ts'
import { Transport, type ApiClientOptions } from './transport.ts'
import { wordlessFailure } from './wordless-failure.ts'

interface Sent {
  url: string
  method: string
  headers: Headers
  credentials: string | undefined
}

let sent: Sent[]
let answers: (() => Response | Promise<Response>)[]

const json =
  (body: unknown, status = 200, headers: Record<string, string> = {}) =>
  () =>
    Response.json(body, { status, statusText: 'Text', headers })

const interruptedBody = () => new ReadableStream({ start: (body) => body.error(new TypeError('network error')) })

beforeEach(() => {
  sent = []
  answers = []
  vi.stubGlobal('fetch', async (url: string, { method, headers, credentials }: RequestInit) => {
    sent.push({ url, method: method!, headers: headers as Headers, credentials })
    return (answers.shift() ?? json({}))()
  })
})

afterEach(() => {
  vi.unstubAllGlobals()
  setApiRequestObserver(undefined)
  setCurrentWorkspace(null, null)
})

function recordingLogger() {
  const lines: [level: string, message: string, details: unknown][] = []
  const record = (level: string) => (message: string, details: unknown) => void lines.push([level, message, details])
  const logger: Logger = { debug: record('debug'), info: record('info'), warn: record('warn'), error: record('error') }
  return { lines, logger }
}

const transport = (options: ApiClientOptions = {}) => new Transport('https://work.example', options)

it('lets reads wait and writes leave at once, and a read that outlives its session ends no other', async () => {
  let go!: () => void
  const turn = new Promise<void>((resolve) => (go = resolve))
  const onUnauthorized = vi.fn()
  const client = transport({ beforeRead: () => turn, onUnauthorized })
  client.setToken('first')
  setCurrentWorkspace('acme', 'w1')
  answers = [json({}), json({}, 401), json({}, 401)]

  const reads = [client.fetch('/api/read'), client.fetch('/api/search', { method: 'POST', readOnly: true })]
  await client.fetch('/api/write', { method: 'POST' })
  expect(sent).toHaveLength(1)

  client.setToken(null)
  setCurrentWorkspace('other', 'w2')
  go()
  await Promise.allSettled(reads)
  expect(sent.map(({ headers }) => headers.get('X-Workspace-Slug'))).toEqual(['acme', 'acme', 'acme'])
  expect(onUnauthorized).not.toHaveBeenCalled()
})

it('sends urgent reads while others wait', async () => {
  const client = transport({ beforeRead: (isUrgent) => (isUrgent ? Promise.resolve() : new Promise(() => {})) })
  answers = [json({})]
  void client.fetch('/api/panel')
  await client.fetch('/api/list', { isUrgent: true })
  expect(sent).toHaveLength(1)
})

describe('headers', () => {
  it('carry token, workspace and client, and let the caller win', async () => {
    setCurrentWorkspace('acme', 'w1')
    const client = transport({ getToken: () => 'stored', identity: { platform: 'desktop', version: '1.2.0' } })
    client.setToken('older')

    await client.fetch('/api/a', {
      extraHeaders: { 'X-A': '1', 'X-B': '1' },
      headers: { 'x-b': '2', 'X-Workspace-Slug': 'b' },
    })

    expect(sent[0]).toMatchObject({ url: 'https://work.example/api/a', method: 'GET', credentials: 'include' })
    expect(Object.fromEntries(sent[0]!.headers)).toEqual({
      authorization: 'Bearer stored',
      'content-type': 'application/json',
      'x-a': '1',
      'x-b': '2',
      'x-client-platform': 'desktop',
      'x-client-version': '1.2.0',
      'x-request-id': expect.stringMatching(/^\w+$/),
      'x-workspace-slug': 'b',
    })
  })

  it('leave out what is not known', async () => {
    await transport().fetchRaw('/api/config')
    expect([...sent[0]!.headers.keys()]).toEqual(['x-request-id'])
  })

  it('keep the workspace in which the call began', async () => {
    setCurrentWorkspace('acme', 'w1')
    const call = transport().forOneCall()
    await call.fetch('/api/config')
    setCurrentWorkspace('other', 'w2')
    await call.fetch('/api/issues', { method: 'POST' })
    expect(sent.map(({ headers }) => headers.get('X-Workspace-Slug'))).toEqual(['acme', 'acme'])
  })

  it('keep the workspace of a series of calls, also after its slug has changed', async () => {
    setCurrentWorkspace('acme', 'w1')
    const here = new ApiClient('https://work.example').here()
    setCurrentWorkspace('other', 'w2')
    await here.setMemberProjects('w1', 'ana', [])
    setCurrentWorkspace('acme-2', 'w1')
    await here.setMemberProjects('w1', 'ana', [])
    expect(sent.map(({ headers }) => headers.get('X-Workspace-Slug'))).toEqual(['acme', 'acme-2'])
  })

  it('are sent by a method that is passed on without its client', async () => {
    const { setMemberProjects } = new ApiClient('https://work.example')
    await setMemberProjects('w1', 'ana', ['p1'])
    expect(sent.map(({ method, url }) => `${method} ${url}`)).toEqual([
      'PUT https://work.example/api/workspaces/w1/members/ana/projects',
    ])
  })

  it('keep the workspace in which a mutation began, although it sends its request later', async () => {
    setCurrentWorkspace('acme', 'w1')
    const mutation = runMutation(
      createQueryClient(),
      { mutationFn: () => transport().fetch('/api/issues/1', { method: 'PATCH' }) },
      undefined,
    )
    setCurrentWorkspace('other', 'w2')
    expect(sent).toEqual([])
    await mutation
    expect(sent.map(({ headers }) => headers.get('X-Workspace-Slug'))).toEqual(['acme'])
  })

  it('keep the workspace of a mutation that waits for another one while its component renders', async () => {
    setCurrentWorkspace('acme', 'w1')
    const options = {
      scope: { id: 'properties' },
      mutationFn: () => transport().fetch('/api/issues/1', { method: 'PATCH' }),
    }
    const component = new MutationObserver(createQueryClient(), options)
    const mutations = [component.mutate(), component.mutate()]
    component.setOptions({ ...options })
    setCurrentWorkspace('other', 'w2')
    await Promise.all(mutations)
    expect(sent.map(({ headers }) => headers.get('X-Workspace-Slug'))).toEqual(['acme', 'acme'])
  })
})

describe('a failed answer', () => {
  it.each([
    { body: { error: 'No such issue', code: 'gone' }, status: 404, message: 'No such issue', level: 'warn' },
    { body: { message: 'Busy' }, status: 503, message: 'Busy', level: 'error' },
    { body: { error: { message: 'Deep' } }, status: 400, message: 'Deep', level: 'error' },
    { body: 'a page', status: 500, message: 'API error: 500 Text', level: 'error' },
  ])('of $status becomes an ApiError that says "$message"', async ({ body, status, message, level }) => {
    const { lines, logger } = recordingLogger()
    answers = [json(body, status, { 'Retry-After': '3' })]

    const failure = await transport({ logger })
      .fetch('/api/a?token=t1')
      .catch((error: unknown) => error)

    expect(failure).toBeInstanceOf(ApiError)
    expect(failure).toMatchObject({ message, status, statusText: 'Text', body, retryAfterMs: 3000 })
    expect(lines).toEqual([
      ['info', '→ GET /api/a?token=[hidden]', { rid: expect.any(String) }],
      [level, `← ${status} /api/a?token=[hidden]`, expect.objectContaining({ error: message })],
    ])
  })

  it('that is not JSON, though it claims success, is an error and no empty result', async () => {
    answers = [() => new Response('<html>Sign in to this network</html>')]
    await expect(transport().fetch('/api/a')).rejects.toThrow('could not be read')
  })

  it.each([
    { answer: () => Promise.reject(new TypeError('Failed to fetch')), kind: 'unreachable' },
    { answer: () => new Response(interruptedBody()), kind: 'unreachable' },
    { answer: () => new Response('<html>Bad gateway</html>', { status: 502 }), kind: 'server_problem' },
    { answer: () => new Response('<html>'), kind: 'server_problem' },
    { answer: () => new Response('<html>Blocked', { status: 403 }), kind: 'refused' },
    { answer: json({ error: 'Only owners can do this' }, 403), kind: undefined },
  ])('needs words of this client only where the server sent none: $kind', async ({ answer, kind }) => {
    answers = [answer]
    const failure = await transport()
      .fetch('/api/a')
      .catch((error: unknown) => error)
    expect(wordlessFailure(failure)).toBe(kind)
    expect(wordlessFailure(new TypeError('issue is undefined'))).toBeUndefined()
  })
})

describe('a refused credential', () => {
  it.each([
    { when: 'it is the current one', now: 'first', ends: 1 },
    { when: 'another has been stored since', now: 'second', ends: 0 },
  ])('ends the session $ends times when $when', async ({ now, ends }) => {
    let stored = 'first'
    const onUnauthorized = vi.fn<() => void>()
    const client = transport({ getToken: () => stored, onUnauthorized })
    client.setToken('first')
    answers = [
      () => {
        stored = now
        return json({}, 401)()
      },
    ]
    await expect(client.fetch('/api/me')).rejects.toMatchObject({ status: 401 })
    expect(onUnauthorized).toHaveBeenCalledTimes(ends)
  })

  it('that was only tried ends nothing', async () => {
    const onUnauthorized = vi.fn<() => void>()
    answers = [json({}, 401)]
    await expect(
      transport({ getToken: () => 'kept', onUnauthorized }).fetch('/api/me', { token: 'tried' }),
    ).rejects.toThrow(ApiError)
    expect(sent[0]!.headers.get('Authorization')).toBe('Bearer tried')
    expect(onUnauthorized).not.toHaveBeenCalled()
  })
})

describe('a rejected CSRF value', () => {
  const rejection = json({ error: CSRF_REJECTED_ERROR }, 403)

  it('is replaced by the shared one and the request sent once more, under the same id', async () => {
    vi.stubGlobal('document', { cookie: 'quorvel_session_csrf=old; quorvel_csrf=shared' })
    answers = [rejection, json({ ok: true })]
    await expect(transport().fetch('/api/a', { method: 'POST', body: '{}' })).resolves.toEqual({ ok: true })
    expect(sent.map(({ headers }) => headers.get('X-CSRF-Token'))).toEqual(['old', 'shared'])
    expect(new Set(sent.map(({ headers }) => headers.get('X-Request-ID'))).size).toBe(1)
  })

  it.each([
    { when: 'the replay is rejected too', queue: [rejection, rejection], requests: 2 },
    { when: 'the 403 has another reason', queue: [json({ error: 'Owners only' }, 403)], requests: 1 },
  ])('fails after $requests requests when $when', async ({ queue, requests }) => {
    answers = queue
    await expect(transport().fetch('/api/a')).rejects.toMatchObject({ status: 403 })
    expect(sent).toHaveLength(requests)
  })
})

describe('the request observer', () => {
  it('stops a request before anything is sent or logged', async () => {
    const { lines, logger } = recordingLogger()
    const refuse = vi.fn<() => string>(() => 'Read only for now')
    setApiRequestObserver({ refuse, onStart: vi.fn<() => void>(), onEnd: vi.fn<() => void>() })
    await expect(transport({ logger }).fetch('/api/a', { method: 'POST', readOnly: true })).rejects.toThrow(
      'Read only for now',
    )
    expect(refuse).toHaveBeenCalledWith({ method: 'POST', path: '/api/a', readOnly: true })
    expect([sent, lines]).toEqual([[], []])
  })

  it('hears of an aborted request, which fails with its own error', async () => {
    const onEnd = vi.fn<() => void>()
    const abort = new AbortController()
    setApiRequestObserver({ onStart: () => {}, onEnd })
    answers = [
      () => {
        abort.abort()
        throw abort.signal.reason
      },
    ]
    await expect(transport({ logger: noopLogger }).fetch('/api/a', { signal: abort.signal })).rejects.toBe(
      abort.signal.reason,
    )
    expect(onEnd).toHaveBeenCalledWith(expect.objectContaining({ status: null, error: 'aborted' }))
  })
})
