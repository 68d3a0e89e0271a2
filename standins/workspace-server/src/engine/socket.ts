/*
 * Pushes the store's announcements to WebSocket clients as JSON frames. A socket first has to send
 * its session token; after the session and the membership are checked, it joins a shared set of
 * connections. Each committed batch passes through `steering.frames`, which can hold it back, and
 * is then matched against every connection in that set. Access rights are cached per connection
 * and recomputed when a batch contains project, member or workspace events. A timer drops clients
 * that stop answering or whose session has ended.
 */
import type { WebSocket } from 'ws'
import { canSee, membershipOf, type Sight, sightOf, workspaces } from './people.ts'
import type { Steering } from './steering.ts'
import type { Announcement, Store } from './store.ts'
import { sessionOf } from './tokens.ts'
import type { SocketDoor } from './upgrades.ts'

/**
 * Milliseconds that a new socket has to send its first message.
 */
const authDeadline = 10_000
/**
 * Milliseconds between pings. A client is dropped at the tick after an unanswered ping, so one
 * that vanishes just after a pong stays for up to about 50 seconds.
 */
const pingEvery = 25_000
/** Clients with more unsent data than this are disconnected. Reconnecting and reloading everything is faster for them. */
const fullestBuffer = 8 * 1024 * 1024

interface Connection {
  socket: WebSocket
  /**
   * Kept so that the session can be looked up again at each ping, not just at sign-in.
   */
  token: string
  userId: string
  workspaceId: string
  /**
   * What the user may see, cached so that matching an event needs no query. `refreshSights` has to
   * replace it when access changes.
   */
  sight: Sight
  /**
   * Whether a pong has arrived since the last ping. Starts as true, otherwise the first tick would
   * drop a client that was never pinged.
   */
  answered: boolean
}

/** Sends events to the connected clients, in commit order and only to users who may see them. */
export function serveNews(store: Store, steering: Steering): { door: SocketDoor; stop: () => void } {
  // Holds signed-in sockets only. Until sign-in succeeds, a socket gets neither events nor pings,
  // just the deadline.
  const connections = new Set<Connection>()

  function welcome(socket: WebSocket, slug: string) {
    const deadline = setTimeout(() => socket.close(4401, 'no sign-in'), authDeadline)
    socket.once('close', () => clearTimeout(deadline))
    // Without a listener, an `error` event would be thrown as an uncaught exception and could end
    // the process.
    socket.on('error', () => socket.terminate())
    // Only the first message is read. Whatever a client sends later has no listener and is
    // ignored.
    socket.once('message', (data: Buffer) => {
      clearTimeout(deadline)
      const token = tokenIn(data.toString())
      const session = sessionOf(store, token)
      if (!session) return socket.close(4401, 'session ended')
      const workspace = workspaces.list(store).find((candidate) => candidate.slug === slug)
      const membership = workspace && membershipOf(store, workspace.id, session.user_id)
      // An unknown workspace, a missing membership and the guest role all get the same close code
      // and reason, so the client can't tell them apart.
      if (!workspace || !membership || membership.role === 'guest') return socket.close(4403, 'not allowed')
      const connection: Connection = {
        socket,
        token,
        userId: session.user_id,
        workspaceId: workspace.id,
        sight: sightOf(store, workspace.id, session.user_id, membership.role),
        answered: true,
      }
      // From here to the acknowledgement everything runs synchronously, so no event can be sent in
      // between and `auth_ack` is the first frame a client receives.
      connections.add(connection)
      socket.on('pong', () => (connection.answered = true))
      socket.once('close', () => connections.delete(connection))
      socket.send(JSON.stringify({ type: 'auth_ack' }))
      return undefined
    })
  }

  // Being listed in `userIds` is enough, whatever the workspace or project. Otherwise the
  // workspace must match and both project limits must hold. For an issue moved from project A to
  // B, with A as `projectId` and B as `hiddenInProjectId`, this selects users who can see A but
  // not B. A null project is still checked with `canSee`; only undefined skips the check.
  const hears = ({ userId, workspaceId, sight }: Connection, news: Announcement) =>
    news.userIds?.includes(userId) ||
    (news.workspaceId === workspaceId &&
      (news.projectId === undefined || canSee(sight, news.projectId)) &&
      (news.hiddenInProjectId === undefined || !canSee(sight, news.hiddenInProjectId)))

  function deliver(announcements: readonly Announcement[]) {
    if (connections.size === 0) return
    // Update the access rights before sending the events that changed them.
    const changesAccess = announcements.some(({ type }) => /^(project|member|workspace):/.test(type))
    // Runs once for the whole batch, so events that precede the access change in it are also
    // matched against the new rights.
    if (changesAccess) refreshSights()
    for (const announcement of announcements) {
      const { type, payload, actor } = announcement
      // Built for the first recipient and reused for the others. An event that nobody hears is
      // never serialized.
      let frame: string | undefined
      for (const connection of connections) {
        if (!hears(connection, announcement)) continue
        frame ??= JSON.stringify(
          steering.shape({ type, payload, ...(actor && { actor_id: actor.id, actor_type: actor.type }) }),
        )
        // `terminate` drops the socket at once, while a regular close would have to wait behind
        // the unsent data.
        if (connection.socket.bufferedAmount > fullestBuffer) connection.socket.terminate()
        else connection.socket.send(frame)
      }
    }
    // Comes after the loop so that removed members can still receive the event about their own
    // removal before the socket closes.
    if (changesAccess)
      for (const { socket, workspaceId, userId } of connections)
        if (!membershipOf(store, workspaceId, userId)) socket.close(4403, 'no longer a member')
  }

  // Connections whose membership is gone keep their previous sight, as there is no role to compute
  // one from. `deliver` closes them at the end of the same batch.
  function refreshSights() {
    for (const connection of connections) {
      const role = membershipOf(store, connection.workspaceId, connection.userId)?.role
      if (role) connection.sight = sightOf(store, connection.workspaceId, connection.userId, role)
    }
  }

  // While frames are held, whole batches wait in order. Recipients and rights are determined when
  // a batch is released, not when it was committed.
  const stopListening = store.onAnnounced((announcements) => steering.frames(() => deliver(announcements)))
  const pings = setInterval(() => {
    for (const connection of connections) {
      // Checks the reply to the previous tick's ping before sending the next one. The session is
      // looked up again here because its end triggers no event in this code, so an ended session
      // can keep its socket until the next tick.
      if (!connection.answered) connection.socket.terminate()
      else if (!sessionOf(store, connection.token)) connection.socket.close(4401, 'session ended')
      connection.answered = false
      connection.socket.ping()
    }
  }, pingEvery)

  return {
    door: {
      maxPayload: 64 * 1024,
      // The request URL is only a path with a query, and `URL` needs a base to parse it. The host
      // has no other effect.
      welcome: (socket, { url = '/' }) =>
        welcome(socket, new URL(url, 'http://localhost').searchParams.get('workspace_slug') ?? ''),
    },
    // Ends event delivery and pings. It doesn't close the sockets that are still connected.
    stop() {
      stopListening()
      clearInterval(pings)
    },
  }
}

/**
 * Returns the token of a frame such as {"type":"auth","payload":{"token":"abc"}}, here abc, and an
 * empty string for anything else. The `try` also covers valid JSON like null, where reading `type`
 * throws. An exception must not escape, since this runs inside a socket's event listener.
 */
function tokenIn(text: string): string {
  try {
    const frame = JSON.parse(text) as { type?: unknown; payload?: { token?: unknown } }
    return frame.type === 'auth' && typeof frame.payload?.token === 'string' ? frame.payload.token : ''
  } catch {
    return ''
  }
}
