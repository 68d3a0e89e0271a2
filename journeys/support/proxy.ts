import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http'
import { type AddressInfo, connect, type Socket } from 'node:net'
import { watchJourney } from './evidence.ts'
import type { Server } from './server.ts'

/**
 * What happens to a request. "before" means that the server never gets it, "after" that the server has done what was
 * asked and only the response is lost.
 *
 * - cut: the connection breaks
 * - silent: no response, while the connection stays open
 * - 504: the error page of a gateway
 * - html: a page with status 200, such as the sign-in of a hotel's network
 */
export type Fault = `${'cut' | 'silent' | '504' | 'html'} ${'before' | 'after'}`

export interface Proxy extends Pick<Server, 'url' | 'wsUrl' | 'token'> {
  /**
   * Applies the fault to the next requests that match, by default to one. The pattern is tested against method and path
   * with query, such as "POST /api/issues/LRK-482/comments".
   */
  fail(pattern: RegExp, fault: Fault, times?: number): void
  /** All requests but preflights, also failed ones, as they were matched. */
  readonly requests: string[]
  /** Whether WebSockets get through. Setting it to false also ends the open ones. */
  webSockets: boolean
  /** Lets all requests through again, and ends those that are kept waiting. */
  mend(): void
}

/**
 * If a reused connection closes without a response, the browser sends the request again, even a POST, and the page never
 * learns of it. After an invalid response it doesn't, and `fetch` fails as after any broken connection.
 */
const cut = (socket: Socket) => socket.end('HTTP/1.1 200 OK\r\nContent-Length: 1\r\nContent-Length: 2\r\n\r\n')

/** Starts a proxy between window and server, to be passed to `startApplication` as its server. It stops when the test ends. */
export async function startProxy(server: Pick<Server, 'url' | 'wsUrl' | 'token'>): Promise<Proxy> {
  const target = new URL(server.url)
  const requests: string[] = []
  const waiting = new Set<Socket>()
  const upgraded = new Set<Socket>()
  let faults: { pattern: RegExp; fault: Fault; times: number }[] = []
  let webSockets = true

  /** Counts the request, and returns what shall happen to it. */
  function takeFault({ method = '', url = '' }: IncomingMessage): Fault | undefined {
    // The application answers preflights itself, but the browser sends them all the same.
    if (method === 'OPTIONS') return undefined
    const line = `${method} ${url}`
    requests.push(line)
    const next = faults.find(({ pattern, times }) => times > 0 && pattern.test(line))
    if (next) next.times -= 1
    return next?.fault
  }

  const http = createServer((incoming, outgoing) => {
    const [kind, when] = (takeFault(incoming)?.split(' ') ?? []) as [string?, string?]
    if (kind && when === 'before') {
      incoming.resume().once('end', () => fail(outgoing, kind))
      return
    }
    const { method, url, headers } = incoming
    const forwarded = request({ host: target.hostname, port: target.port, method, path: url, headers }, (response) => {
      if (kind) {
        response.resume().once('end', () => fail(outgoing, kind))
        return
      }
      outgoing.writeHead(response.statusCode!, response.statusMessage, response.rawHeaders)
      response.pipe(outgoing)
    })
    forwarded.once('error', () => outgoing.destroy())
    outgoing.once('close', () => forwarded.destroy())
    incoming.pipe(forwarded)
  })

  function fail(outgoing: ServerResponse, kind: string) {
    const socket = outgoing.socket!
    if (kind === 'silent') {
      waiting.add(socket)
      socket.once('close', () => waiting.delete(socket))
    } else if (kind === 'cut') {
      cut(socket)
    } else {
      outgoing.writeHead(kind === '504' ? 504 : 200, { 'Content-Type': 'text/html' })
      outgoing.end(`<html><body>${kind === '504' ? 'Gateway Timeout' : 'Sign in to this network'}</body></html>`)
    }
  }

  http.on('upgrade', ({ method, url, rawHeaders }, socket: Socket, head) => {
    if (!webSockets) {
      socket.end('HTTP/1.1 403 Forbidden\r\nContent-Length: 0\r\n\r\n')
      return
    }
    const forwarded = connect(Number(target.port), target.hostname)
    const lines = rawHeaders.map((text, at) => (at % 2 ? `${text}\r\n` : `${text}: `))
    forwarded.write(`${method} ${url} HTTP/1.1\r\n${lines.join('')}\r\n`)
    forwarded.write(head)
    socket.pipe(forwarded).pipe(socket)
    upgraded.add(socket)
    socket.once('close', () => upgraded.delete(socket))
    for (const [end, other] of [
      [socket, forwarded],
      [forwarded, socket],
    ] as const)
      end.on('error', () => other.destroy()).once('close', () => other.destroy())
  })

  const mend = () => {
    faults = []
    for (const socket of waiting) cut(socket)
  }
  await new Promise<void>((listening) => http.listen(0, '127.0.0.1', listening))
  watchJourney({
    async stop() {
      for (const socket of upgraded) socket.destroy()
      http.closeAllConnections()
      await new Promise((closed) => http.close(closed))
    },
    async saveEvidence() {},
  })
  const replaceHost = (address: string) =>
    address.replace(target.host, `127.0.0.1:${(http.address() as AddressInfo).port}`)
  return {
    url: replaceHost(server.url),
    wsUrl: replaceHost(server.wsUrl),
    token: server.token,
    requests,
    fail: (pattern, fault, times = 1) => void faults.push({ pattern, fault, times }),
    get webSockets() {
      return webSockets
    },
    set webSockets(pass) {
      webSockets = pass
      if (!pass) for (const socket of upgraded) socket.destroy()
    },
    mend,
  }
}
