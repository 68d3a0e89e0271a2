import { randomBytes } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join, normalize, sep } from 'node:path'
import { settings } from './settings.ts'

/** Required to access the loopback server. Only our own pages know it, not other users or programs on this machine. */
export const secret = randomBytes(24).toString('hex')
export const origin = 'http://app.localhost'
const ownFolder = `/.desktop-shell/${secret}/`

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
}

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
  const path = decodeURIComponent(pathname)
  const file = normalize(join(settings.pages, path.endsWith('/') ? `${path}index.html` : path))
  if (!file.startsWith(normalize(settings.pages + sep))) {
    response.writeHead(404).end()
    return
  }
  const content = await readFile(file)
  response.writeHead(200, {
    'content-type': types[extname(file)] ?? 'application/octet-stream',
    // index.html must be fetched again after each build. All other files have a hash in their name.
    'cache-control': extname(file) === '.html' ? 'no-store' : 'no-cache',
  })
  response.end(content)
}

export async function startServer(): Promise<{ port: number; stop(): void }> {
  const server = createServer((request, response) => {
    answer(request, response).catch((error: unknown) => {
      const missing = ['ENOENT', 'EISDIR', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '')
      if (!missing) console.error('[desktop-shell] A request failed:', error)
      if (!response.headersSent) response.writeHead(missing ? 404 : 500)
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
