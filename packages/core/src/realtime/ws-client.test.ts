/*
 * Runs the client against a real WebSocket server on the loopback address, so handshakes, frames
 * and closures pass through actual sockets. Before each test a server starts and the shared lists
 * are emptied. Clients made with `open` are remembered, so that the teardown can disconnect them
 * before it stops the server. The server records its connections in `seen` in order of arrival,
 * and answers messages while `isAccepting` is true. Tests poll for results, except the one about
 * delays, which moves a fake clock.
 */
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { WebSocket as NodeSocket, WebSocketServer } from 'ws'
import { noopLogger } from '../logger.ts'
import { collabUrlFromWsUrl } from './collab-url.ts'
import { RECONNECT_BASE_DELAY_MS, RECONNECT_MAX_DELAY_MS, WSClient, type WSClientOptions } from './ws-client.ts'

/** In Node, a refused connection emits an error that needs a listener. In browsers it doesn't. */
class PageSocket extends NodeSocket {
  constructor(address: string) {
    super(address)
    this.on('error', () => {})
  }
}

const logger = { ...noopLogger, warn: vi.fn<(message: string, about?: unknown) => void>(), error: vi.fn<() => void>() }
let server: WebSocketServer
let clients: WSClient[]
/** The messages and URL of each connection. */
let seen: { address: string; frames: unknown[]; socket: NodeSocket }[]
let isAccepting: boolean

/**
 * Port 0 lets the system pick a free port. A test that restarts the server passes the earlier
 * port, because the client's URL is fixed when it is created.
 */
async function listen(port = 0) {
  server = new WebSocketServer({ host: '127.0.0.1', port })
  server.on('connection', (socket, { url = '' }) => {
    const connection = { address: url, frames: [] as unknown[], socket }
    seen.push(connection)
    socket.on('message', (data: Buffer) => {
      connection.frames.push(JSON.parse(data.toString()))
      // The token isn't checked. The frame is recorded before the reply, so once a client is
      // connected its sign-in frame is already in `seen`.
      if (isAccepting) socket.send('{"type":"auth_ack"}')
    })
  })
  await new Promise((resolve) => server.once('listening', resolve))
  return (server.address() as AddressInfo).port
}
function stop() {
  // Open connections would keep `close` from finishing, so they are ended first.
  for (const socket of server.clients) socket.terminate()
  return new Promise((resolve) => server.close(resolve))
}

let port: number
function open(options: WSClientOptions = {}) {
  // `client_os=old` must give way to the identity's value, while `kept=1` must survive. The
  // options come last, so a test can replace the logger.
  const client = new WSClient(`ws://127.0.0.1:${port}/ws?client_os=old&kept=1`, { logger, ...options })
  clients.push(client)
  client.setAuth('first', 'acme')
  return client
}
const isConnected = (client: WSClient) => vi.waitFor(() => expect(client.getStatus()).toBe('connected'))

beforeEach(async () => {
  // The client looks up the global `WebSocket` when it connects, so the replacement must be in
  // place before that.
  vi.stubGlobal('WebSocket', PageSocket)
  vi.clearAllMocks()
  clients = []
  seen = []
  isAccepting = true
  port = await listen()
})
afterEach(async () => {
  // A client that was still active would take the server's stop for a lost connection and schedule
  // another attempt.
  for (const client of clients) client.disconnect()
  await stop()
  vi.unstubAllGlobals()
})

describe('the connection', () => {
  it('signs in with the token of the moment, and tells of a recovery only', async () => {
    // While this is null, the client falls back to the token given to `setAuth`.
    let token: string | null = null
    const client = open({ getToken: () => token, identity: { platform: 'desktop', version: '1.0', os: 'linux' } })
    const onReconnect = vi.fn<() => void>()
    client.onReconnect(() => {
      throw new Error('broken')
    })
    client.onReconnect(onReconnect)
    client.connect()
    await isConnected(client)
    // The client runs these callbacks in the same synchronous step that sets the status, so a
    // wrong call would already have been counted here.
    expect(onReconnect).not.toHaveBeenCalled()
    expect(seen[0]).toMatchObject({
      address: '/ws?client_os=linux&kept=1&workspace_slug=acme&client_platform=desktop&client_version=1.0',
      frames: [{ type: 'auth', payload: { token: 'first' } }],
    })

    token = 'renewed'
    // The first delay is 500 ms give or take 20%, so at most 600 ms, which fits into the default
    // second of `waitFor`.
    client.drop()
    await vi.waitFor(() => expect(client.getStatus()).toBe('reconnecting'))
    await isConnected(client)
    expect(onReconnect).toHaveBeenCalledTimes(1)
    expect(seen[1]?.frames).toEqual([{ type: 'auth', payload: { token: 'renewed' } }])
  })

  it('comes back after the server was away, which counts as a recovery also the first time', async () => {
    await stop()
    const client = open()
    const onReconnect = vi.fn<() => void>()
    client.onReconnect(onReconnect)
    client.connect()
    await vi.waitFor(() => expect(client.getStatus()).toBe('reconnecting'))
    await listen(port)
    await isConnected(client)
    expect(onReconnect).toHaveBeenCalledTimes(1)
  })

  it('waits for the server to accept the token, and takes events meanwhile', async () => {
    isAccepting = false
    const client = open()
    const onEvent = vi.fn<() => void>()
    client.on('issue:updated', onEvent)
    client.connect()
    // The recorded frame proves that the token was sent. Without an answer to it, the status must
    // stay "connecting".
    await vi.waitFor(() => expect(seen[0]?.frames).toHaveLength(1))
    seen[0]?.socket.send('{"type":"issue:updated"}')
    await vi.waitFor(() => expect(onEvent).toHaveBeenCalled())
    expect(client.getStatus()).toBe('connecting')
  })

  it('waits longer after each failure, up to a limit, and not at all once it is over', () => {
    vi.useFakeTimers()
    const client = open()
    // With `connect` replaced, no socket opens and nothing resets the count of attempts, so each
    // round continues from the previous one.
    const connect = vi.spyOn(client, 'connect').mockImplementation(() => {})
    const waits = Array.from({ length: 8 }, () => {
      client.scheduleReconnect()
      const before = performance.now()
      vi.advanceTimersToNextTimer()
      return performance.now() - before
    })
    for (const [n, wait] of waits.entries()) {
      // The base runs 500, 1000, 2000, 4000, 8000 and then stays at 10,000. The limit also applies
      // after the jitter, so the first wait is 400 to 600 ms, and from the sixth on it is 8000 to
      // 10,000 ms. The extra millisecond allows for rounding.
      const base = Math.min(RECONNECT_BASE_DELAY_MS * 2 ** n, RECONNECT_MAX_DELAY_MS)
      expect(wait).toBeGreaterThanOrEqual(base * 0.8 - 1)
      expect(wait).toBeLessThanOrEqual(Math.min(base * 1.2 + 1, RECONNECT_MAX_DELAY_MS))
    }
    client.scheduleReconnect()
    // Forgets the calls from the rounds above, so that only the timer still pending could cause
    // one.
    connect.mockClear()
    client.disconnect()
    vi.runAllTimers()
    expect(connect).not.toHaveBeenCalled()
    vi.useRealTimers()
  })

  it('reconnects at once when the network is back, and tries again soon if that attempt fails', async () => {
    await stop()
    const client = open()
    const onReconnect = vi.fn<() => void>()
    client.onReconnect(onReconnect)
    // Each call replaces the previous timer, so one remains, due in 8 to 10 seconds.
    for (let n = 0; n < 8; n++) client.scheduleReconnect()
    const failure = vi.spyOn(client, 'scheduleReconnect')
    client.reconnect()
    await vi.waitFor(() => expect(failure).toHaveBeenCalledOnce())
    await listen(port)
    // `reconnect` lowers the count from 8 to 1, so the failed attempt is followed by a delay of
    // 800 to 1200 ms. With the old count, the wait would exceed this timeout.
    await vi.waitFor(() => expect(client.getStatus()).toBe('connected'), { timeout: 4000 })
    expect(onReconnect).toHaveBeenCalledOnce()
  })
})

describe('its frames', () => {
  it('reach every handler, also after one that throws, and each handler once', async () => {
    const client = open()
    const told: unknown[] = []
    const handler = (payload: unknown, actorId?: string, actorType?: string) =>
      void told.push([payload, actorId, actorType])
    client.on('issue:updated', () => {
      throw new Error('broken')
    })
    client.on('issue:updated', handler)
    // Handlers are kept in a set, so adding the same function again has no effect.
    client.on('issue:updated', handler)
    const unsubscribe = client.on('issue:updated', () => told.push('gone'))
    unsubscribe()
    // A second call finds nothing to remove and must do no harm.
    unsubscribe()
    client.onAny(({ type }) => told.push(type))
    client.connect()
    await isConnected(client)
    const frame = { type: 'issue:updated', payload: { a: 1 }, actor_id: 'ann', actor_type: 'member' }
    seen[0]?.socket.send(JSON.stringify(frame))
    // Handlers for the type come before those for all events.
    await vi.waitFor(() => expect(told).toEqual([[{ a: 1 }, 'ann', 'member'], 'issue:updated']))
    expect(logger.error).toHaveBeenCalledTimes(1)
  })

  it('are all handed on in a flood, of which the log names only the first', async () => {
    const debug = vi.fn<() => void>()
    const client = open({ logger: { ...logger, debug } })
    const onFrame = vi.fn<() => void>()
    client.onAny(onFrame)
    client.connect()
    await isConnected(client)
    for (let n = 0; n < 500; n++) seen[0]?.socket.send('{"type":"issue:updated"}')
    await vi.waitFor(() => expect(onFrame).toHaveBeenCalledTimes(500))
    expect(debug).toHaveBeenCalledWith('received', 'issue:updated')
    // At most 20 frames a second are logged, plus one line with the number left out, so the limit
    // leaves room for a flood that lasts several seconds.
    expect(debug.mock.calls.length).toBeLessThan(150)
  })

  it('are dropped when they are broken, without their text in the log', async () => {
    const client = open()
    const onFrame = vi.fn<() => void>()
    client.onAny(onFrame)
    client.connect()
    await isConnected(client)
    // The second and third texts are valid JSON without a string type, and share one warning per
    // connection. Frames arrive in order, so once the last is handled, the others have been too.
    for (const text of ['not json, secret', '{"secret":1}', 'null', '{"type":"last"}']) seen[0]?.socket.send(text)
    await vi.waitFor(() => expect(onFrame).toHaveBeenCalledTimes(1))
    expect(logger.warn.mock.calls.map(([message]) => message)).toEqual([
      'ws: received unparseable message',
      'ws: dropping frame without a string type',
    ])
    expect(JSON.stringify(logger.warn.mock.calls)).not.toContain('secret')
  })
})

// The cases cover a query that is dropped, a final "ws" that is replaced, a path without one that
// is extended, and a relative address.
it.each([
  ['https://host.test/ws/?a=1', 'wss://host.test/collab'],
  ['ws://host.test:8080/api/ws', 'ws://host.test:8080/api/collab'],
  ['ws://host.test/live', 'ws://host.test/live/collab'],
  ['/ws', 'ws://localhost/collab'],
])('writes documents together beside %s', (wsUrl, collabUrl) => {
  expect(collabUrlFromWsUrl(wsUrl)).toBe(collabUrl)
})
