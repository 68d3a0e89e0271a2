import { randomBytes } from 'node:crypto'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { answerPage, origin } from './protocol.ts'

/** Required to access the loopback server. Only our own pages know it, not other users or programs on this machine. */
export const secret = randomBytes(24).toString('hex')
const ownFolder = `/.desktop-shell/${secret}/`

type Route = (body: string, query: URLSearchParams) => Promise<string> | string
const routes = new Map<string, Route>()

/** Registers a route and returns its secret URL. */
export function serve(name: string, route: Route): string {
  routes.set(name, route)
  return `${origin}${ownFolder}${name}`
}

async function readBody(request: IncomingMessage): Promise<string> {
  const parts: Buffer[] = []
  for await (const part of request) parts.push(part as Buffer)
  return Buffer.concat(parts).toString()
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { pathname, searchParams } = new URL(request.url ?? '/', origin)
  if (pathname.startsWith(ownFolder)) {
    const route = routes.get(pathname.slice(ownFolder.length))
    // CORS headers are needed because pages of a development server have another origin.
    const headers = { 'access-control-allow-origin': '*', 'content-type': 'text/html; charset=utf-8' }
    if (route) response.writeHead(200, headers).end(await route(await readBody(request), searchParams))
    else response.writeHead(404).end()
    return
  }
  if (!request.headers.cookie?.includes(secret)) {
    response.writeHead(403).end()
    return
  }
  const page = await answerPage(request.url ?? '/')
  response.writeHead(page.status, {
    ...Object.fromEntries(page.headers),
    // index.html must be fetched again after each build. All other files have a hash in their name.
    'cache-control': pathname.endsWith('.html') ? 'no-store' : 'no-cache',
  })
  response.end(Buffer.from(await page.arrayBuffer()))
}

export async function startServer(): Promise<{ port: number; stop(): void }> {
  const server = createServer((request, response) => {
    answer(request, response).catch((error: unknown) => {
      console.error('[desktop-shell] A request failed:', error)
      if (!response.headersSent) response.writeHead(500)
      response.end()
    })
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return {
    port: (server.address() as AddressInfo).port,
    stop() {
      server.close()
      server.closeAllConnections()
    },
  }
}
