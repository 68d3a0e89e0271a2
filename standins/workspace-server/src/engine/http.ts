/*
 * Builds the HTTP application from a list of routes. A request first passes the middleware, which
 * checks Host and Origin, answers preflights and lets `steering` answer in place of the route.
 * Then the route's handler gets an `OpenCall`, and its result becomes JSON, an empty 204 or the
 * handler's own `Response`. A thrown `Refusal` keeps its status and body, while any other error
 * goes to `onDefect` and is answered with 500.
 */
import { Hono } from 'hono'
import type { OpenCall } from './call.ts'
import { Refusal, refuse } from './refusal.ts'
import type { Route } from './routes.ts'
import type { Steering } from './steering.ts'
import type { Store } from './store.ts'

const allowedHeaders = [
  'Authorization',
  'Content-Type',
  'Idempotency-Key',
  'X-CSRF-Token',
  'X-Client-Capabilities',
  'X-Client-OS',
  'X-Client-Platform',
  'X-Client-Version',
  'X-Quorvel-Plugin-Installation',
  'X-Request-ID',
  'X-Workspace-ID',
  'X-Workspace-Slug',
].join(', ')
const exposedHeaders = 'Retry-After, X-Agent-Tasks-Next-Cursor, X-Original-Content-Type'

/**
 * Anchored at both ends, so `localhost:3000` matches but `localhost.example` doesn't.
 */
const loopback = /^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/

/** Rejects DNS rebinding: a web page whose domain resolves to this machine sends its own name as Host. */
export const isOwnHost = (host: string | null | undefined): boolean => loopback.test(host ?? '')

/** Whether the origin is that of the application or of a page served from this machine. */
export function isOwnPage(origin: string): boolean {
  if (origin === 'app://quorvel' || origin === 'http://app.localhost') return true
  return origin.startsWith('http://') && loopback.test(origin.slice('http://'.length))
}

export interface AppOptions {
  store: Store
  routes: Route[]
  steering: Steering
  onDefect: (error: unknown, request: string) => void
}

export function createApp({ store, routes, steering, onDefect }: AppOptions): Hono {
  const app = new Hono()

  app.use(async (context, next) => {
    const { req } = context
    if (!isOwnHost(req.header('host'))) return context.json({ error: 'This server answers this machine only.' }, 403)
    const origin = req.header('origin')
    // Requests without an Origin, such as those of command-line programs, skip this block and get
    // no CORS headers.
    if (origin !== undefined) {
      // A plugin's document has the origin "null", and its module scripts are requested without credentials.
      if (origin === 'null' && req.path.startsWith('/plugin-content/')) {
        context.header('Access-Control-Allow-Origin', '*')
        return next()
      }
      if (!isOwnPage(origin)) return context.json({ error: 'This page may not use this server.' }, 403)
      // Browsers reject `*` for requests with credentials, so the origin itself is returned, and
      // `Vary` keeps caches from reusing the answer for another origin.
      context.header('Access-Control-Allow-Origin', origin)
      context.header('Access-Control-Allow-Credentials', 'true')
      context.header('Access-Control-Expose-Headers', exposedHeaders)
      context.header('Vary', 'Origin')
      // A preflight ends here, so neither `steering` nor a route sees it.
      if (req.method === 'OPTIONS') {
        context.header('Access-Control-Allow-Headers', allowedHeaders)
        context.header('Access-Control-Allow-Methods', 'GET, POST, PUT, PATCH, DELETE')
        context.header('Access-Control-Max-Age', '7200')
        return context.body(null, 204)
      }
    }
    const steered = await steering.before(req.method, req.path)
    if (steered) return context.json(steered.body, steered.status as 500)
    await next()
    return undefined
  })

  for (const { method, path, answer } of inOrder(routes))
    app.on(method, path, async (context) => {
      const { req } = context
      const call: OpenCall = {
        store,
        params: req.param(),
        query: new URL(req.url).searchParams,
        // Webhook requests can have any format, so their handler reads the body itself.
        body: path.startsWith('/api/') ? await readBody(req.raw) : {},
        request: req.raw,
      }
      const result = await answer(call)
      await steering.after(req.method, req.path)
      if (result instanceof Response) {
        // Carries over what the middleware has set, such as the CORS headers. On equal names these
        // replace the handler's own.
        for (const [name, value] of context.res.headers) result.headers.set(name, value)
        return result
      }
      // Only undefined gives an empty answer; null is still shaped and sent as JSON.
      return result === undefined ? context.body(null, 204) : context.json(steering.shape(result) as object)
    })

  // Not 404: clients take that for an older server and show an empty page.
  app.all('/api/*', (context) => context.json({ error: 'This server cannot do this yet.', code: 'not_built' }, 501))
  app.notFound((context) => context.text('This is the workspace server. Its answers are under /api/.\n', 404))
  app.onError((error, context) => {
    if (error instanceof Refusal) return context.json(error.body, error.status as 400)
    onDefect(error, `${context.req.method} ${context.req.path}`)
    return context.json({ error: 'The server failed to do this.' }, 500)
  })
  return app
}

async function readBody(request: Request): Promise<Record<string, unknown>> {
  // A multipart body stays unread, because a body can be consumed only once and the handler may
  // need it from `call.request`.
  if (request.method === 'GET' || request.headers.get('content-type')?.startsWith('multipart/')) return {}
  const text = await request.text()
  if (text === '') return {}
  let body: unknown
  try {
    body = JSON.parse(text)
  } catch {
    return refuse(400, 'The request is not readable JSON.')
  }
  // `typeof` gives 'object' for null and arrays too, so both are excluded before handlers look up
  // fields by name.
  if (typeof body !== 'object' || body === null || Array.isArray(body))
    return refuse(400, 'The request must be a JSON record.')
  return body as Record<string, unknown>
}

/** Sorts the routes so that fixed path segments come before parameters. The order of the route lists then doesn't matter. */
function inOrder(routes: Route[]): Route[] {
  // `~` sorts after letters and digits in ASCII: `/api/issues/:id` becomes `/api/issues/~` and
  // comes after `/api/issues/search`. Hono tries routes in the order of registration, so the
  // parameter would otherwise catch `search`. Parameter names vanish as well, so `/:id` and
  // `/:name` count as duplicates below.
  const key = ({ path }: Route) => path.replaceAll(/:\w+/g, '~')
  const seen = new Set<string>()
  for (const route of routes) {
    const line = `${route.method} ${key(route)}`
    if (seen.has(line)) throw new Error(`Two families answer ${route.method} ${route.path}`)
    seen.add(line)
  }
  return routes.toSorted((one, other) => (key(one) < key(other) ? -1 : 1))
}
