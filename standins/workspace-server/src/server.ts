/*
 * Starts the workspace server and returns handles to it. startServer opens and seeds a store,
 * builds the HTTP app on it, listens on the loopback address, and then attaches the two WebSocket
 * doors to the same HTTP server. The HTTP app and the news socket share one store and one steering
 * object, which the caller also gets back. Whoever starts a server must call stop() to give up the
 * port and the store.
 */
import type { Server } from 'node:http'
import { createAdaptorServer } from '@hono/node-server'
import { serveCoEditing } from './docs/co-editing.ts'
import { storeLiveText } from './docs/store-live-text.ts'
import { createApp } from './engine/http.ts'
import { serveNews } from './engine/socket.ts'
import { createSteering, type Steering } from './engine/steering.ts'
import { openStore, type Store } from './engine/store.ts'
import { serveUpgrades } from './engine/upgrades.ts'
import { routes } from './families.ts'
import { startClockwork } from './clockwork.ts'
import { type Variant, demonstrationToken, seed } from './seed/seed.ts'

export interface ServerOptions {
  /** The path of a database file, or ":memory:". */
  data?: string
  /** 0 means any free port. */
  port?: number
  clock?: () => Date
  variant?: Variant
  /** Whether simulated agents work in real time. Otherwise tests run their steps. */
  practice?: boolean
  onDefect?: (error: unknown, request: string) => void
}

export interface WorkspaceServer {
  url: string
  wsUrl: string
  /** A session token for the demonstration's user. */
  token: string
  store: Store
  steering: Steering
  stop: () => Promise<void>
}

export async function startServer({
  data = ':memory:',
  port = 0,
  clock = () => new Date(),
  variant = 'small',
  practice = false,
  onDefect = (error, request) => console.error(`${request} failed:`, error),
}: ServerOptions = {}): Promise<WorkspaceServer> {
  const store = openStore({ file: data, clock })
  seed(store, variant)
  const steering = createSteering()
  const app = createApp({ store, routes, steering, onDefect })
  const server = createAdaptorServer({ fetch: app.fetch }) as Server
  await new Promise<void>((resolve, reject) => {
    // A port that is already in use is reported as an 'error' event, which this turns into a
    // rejection of startServer.
    server.once('error', reject)
    server.listen(port, '127.0.0.1', resolve)
  })
  const address = server.address()
  // Port 0 makes the system choose, so the real port is known only after listening and is read
  // back here.
  const url = `http://127.0.0.1:${typeof address === 'object' && address ? address.port : port}`
  store.baseUrl = url
  const news = serveNews(store, steering)
  const coEditing = serveCoEditing(store, storeLiveText, onDefect)
  const stopSockets = serveUpgrades(server, { '/ws': news.door, '/collab': coEditing.door })
  const stopClockwork = practice ? startClockwork(store, onDefect) : () => {}

  return {
    url,
    wsUrl: `${url.replace('http', 'ws')}/ws`,
    token: demonstrationToken(store),
    store,
    steering,
    async stop() {
      stopClockwork()
      stopSockets()
      news.stop()
      coEditing.stop()
      // close() waits for open connections to end, so closeAllConnections() has to follow before
      // the wait, or a kept-alive client could hold it up.
      const closed = new Promise((resolve) => server.close(resolve))
      server.closeAllConnections()
      await closed
      store.close()
    },
  }
}
