import { parseReceivedJson } from '../lib/direction-marks.ts'
import { noopLogger, type Logger } from '../logger.ts'
import type { ClientIdentity } from '../types/client.ts'
import { getRealtimeObserver, runWithSyncCauses } from './observer.ts'

/** A realtime event, sent as a JSON text frame. */
export interface RealtimeMessage {
  /** A noun and a verb, separated by a colon, such as "issue:updated". */
  type: string
  payload?: unknown
  actor_id?: string
  actor_type?: string
}

export type WSStatus = 'connecting' | 'reconnecting' | 'connected'
export type EventHandler = (payload: unknown, actorId?: string, actorType?: string) => void
export type FrameHandler = (frame: RealtimeMessage) => void

export interface WSClientOptions {
  logger?: Logger
  /** The handshake sends the session cookie, so no token is needed. */
  cookieAuth?: boolean
  identity?: Partial<ClientIdentity>
  /** Reads the session token, which may have been renewed since the last connection. */
  getToken?: () => string | null
}

export const RECONNECT_BASE_DELAY_MS = 500
export const RECONNECT_MAX_DELAY_MS = 10_000
const LOGGED_FRAMES_A_SECOND = 20

/** Adds a member to a set, and returns a function that removes it. */
function join<Member>(set: Set<Member>, member: Member): () => void {
  set.add(member)
  return () => void set.delete(member)
}

/** A connection for realtime events. It reconnects automatically until `disconnect` is called. */
export class WSClient {
  readonly #url: string
  readonly #options: WSClientOptions
  readonly #logger: Logger
  #token: string | null = null
  #slug: string | null = null
  #socket: WebSocket | undefined
  #status: WSStatus = 'connecting'
  #timer: ReturnType<typeof setTimeout> | undefined
  #attempts = 0
  #hasConnected = false
  #hasLoggedBadFrame = false
  #lately = { since: 0, frames: 0 }

  readonly #handlers = new Map<string, Set<EventHandler>>()
  readonly #frameHandlers = new Set<FrameHandler>()
  readonly #reconnectCallbacks = new Set<() => void>()
  readonly #statusListeners = new Set<() => void>()

  constructor(url: string, options: WSClientOptions = {}) {
    this.#url = url
    this.#options = options
    this.#logger = options.logger ?? noopLogger
  }

  setAuth(token: string | null, workspaceSlug: string | null): void {
    this.#token = token
    this.#slug = workspaceSlug
  }

  /** The workspace whose events this connection receives. */
  get workspaceSlug(): string | null {
    return this.#slug
  }

  connect(): void {
    this.#hasLoggedBadFrame = false
    this.setStatus(this.#attempts > 0 ? 'reconnecting' : 'connecting')
    const socket = new WebSocket(this.#address())
    this.#socket = socket
    const listen = <Type extends keyof WebSocketEventMap>(
      type: Type,
      react: (event: WebSocketEventMap[Type]) => void,
    ) =>
      socket.addEventListener(type, (event) => {
        if (this.#socket === socket) react(event)
      })
    listen('open', () => this.#authenticate())
    listen('message', ({ data }) => this.#receive(data))
    // Errors need no listener, because a "close" event always follows.
    listen('close', () => {
      this.#socket = undefined
      this.scheduleReconnect()
    })
  }

  #address(): string {
    const address = new URL(this.#url)
    const { platform, version, os } = this.#options.identity ?? {}
    const parameters = { workspace_slug: this.#slug, client_platform: platform, client_version: version, client_os: os }
    for (const [name, value] of Object.entries(parameters)) if (value) address.searchParams.set(name, value)
    return address.href
  }

  #authenticate(): void {
    const token = this.#options.getToken?.() || this.#token
    if (this.#options.cookieAuth || !token) this.onAuthenticated()
    else this.send({ type: 'auth', payload: { token } })
  }

  /** Called when the server has accepted the connection. */
  onAuthenticated(): void {
    this.#logger.info('connected')
    // A first connection after several attempts may have missed events too.
    const isRecovery = this.#hasConnected || this.#attempts > 0
    this.#attempts = 0
    this.setStatus('connected')
    if (isRecovery) {
      const observer = getRealtimeObserver()
      runWithSyncCauses(observer ? [observer.onReconnect()] : [], () => {
        this.#tell('reconnect', this.#reconnectCallbacks, (callback) => callback())
      })
    }
    this.#hasConnected = true
  }

  #receive(data: unknown): void {
    let frame: unknown
    try {
      frame = parseReceivedJson(data as string)
    } catch {
      this.#logger.warn('ws: received unparseable message', summaryOf(data))
      return
    }
    if (!isMessage(frame)) {
      if (!this.#hasLoggedBadFrame) this.#logger.warn('ws: dropping frame without a string type', summaryOf(data))
      this.#hasLoggedBadFrame = true
    } else if (frame.type === 'auth_ack') this.onAuthenticated()
    else {
      this.#logReceived(frame.type)
      this.dispatch(frame)
    }
  }

  /** Console output is slower than applying an event, so frequent events are counted instead of logged. */
  #logReceived(type: string): void {
    const now = Date.now()
    if (now - this.#lately.since >= 1000) {
      const unlogged = this.#lately.frames - LOGGED_FRAMES_A_SECOND
      if (unlogged > 0) this.#logger.debug(`received ${unlogged} more`)
      this.#lately = { since: now, frames: 0 }
    }
    this.#lately.frames += 1
    if (this.#lately.frames <= LOGGED_FRAMES_A_SECOND) this.#logger.debug('received', type)
  }

  /** Calls the listeners for the event's type, and then those for all events. */
  dispatch(frame: RealtimeMessage): void {
    const observer = getRealtimeObserver()
    runWithSyncCauses(observer ? [observer.onEvent(frame, false)] : [], () => {
      this.#tell(frame.type, this.#handlers.get(frame.type), (handler) =>
        handler(frame.payload, frame.actor_id, frame.actor_type),
      )
      this.#tell(frame.type, this.#frameHandlers, (handler) => handler(frame))
    })
  }

  /** If one listener throws, the others must still receive the event. Otherwise their data would stay outdated. */
  #tell<Member>(about: string, members: Iterable<Member> = [], tell: (member: Member) => void): void {
    const present = [...members]
    for (const member of present) {
      try {
        tell(member)
      } catch (error) {
        this.#logger.error(`ws: a handler of ${about} failed`, error)
      }
    }
  }

  scheduleReconnect(): void {
    const base = Math.min(RECONNECT_BASE_DELAY_MS * 2 ** this.#attempts, RECONNECT_MAX_DELAY_MS)
    // Random jitter prevents all windows of a team from reconnecting to a restarted server at the same time.
    const jitter = base * 0.2 * (Math.random() * 2 - 1)
    const delay = Math.round(Math.min(base + jitter, RECONNECT_MAX_DELAY_MS))
    this.#attempts += 1
    this.setStatus('reconnecting')
    this.#logger.warn(`ws: disconnected, reconnecting in ${delay}ms (attempt ${this.#attempts})`)
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => this.connect(), delay)
  }

  /** Closes the socket and reconnects. The browser reports the end of a dead connection only a minute after `close`. */
  drop(): void {
    const socket = this.#socket
    if (!socket) return
    this.#socket = undefined
    socket.close()
    this.scheduleReconnect()
  }

  /** Call it when the network is back. Connects without waiting for the next attempt. Replaces a dead connection. */
  reconnect(): void {
    // Fewer counted attempts make the next delays short. After a failure at least one must stay counted, because
    // `onAuthenticated` would otherwise take the next connection for the first one and not report a reconnect.
    this.#attempts = Math.min(this.#attempts, 1)
    if (this.#socket) return this.drop()
    clearTimeout(this.#timer)
    return this.connect()
  }

  /** Closes the connection permanently. */
  disconnect(): void {
    clearTimeout(this.#timer)
    const socket = this.#socket
    this.#socket = undefined
    socket?.close()
    this.#hasConnected = false
    this.#attempts = 0
    this.#handlers.clear()
    this.#frameHandlers.clear()
    this.#reconnectCallbacks.clear()
    this.#statusListeners.clear()
  }

  getStatus(): WSStatus {
    return this.#status
  }

  setStatus(status: WSStatus): void {
    if (status === this.#status) return
    this.#status = status
    this.#tell('status', this.#statusListeners, (listener) => listener())
  }

  onStatusChange(listener: () => void): () => void {
    return join(this.#statusListeners, listener)
  }

  on(type: string, handler: EventHandler): () => void {
    const handlers = this.#handlers.get(type) ?? new Set()
    this.#handlers.set(type, handlers)
    return join(handlers, handler)
  }

  onAny(handler: FrameHandler): () => void {
    return join(this.#frameHandlers, handler)
  }

  onReconnect(callback: () => void): () => void {
    return join(this.#reconnectCallbacks, callback)
  }

  /** Messages are dropped while the socket isn't open. */
  send(message: unknown): void {
    if (this.#socket?.readyState === WebSocket.OPEN) this.#socket.send(JSON.stringify(message))
  }
}

const isMessage = (frame: unknown): frame is RealtimeMessage =>
  typeof frame === 'object' && frame !== null && typeof (frame as RealtimeMessage).type === 'string'

/** Describes an invalid message for the log. Its text is left out, because it may be private. */
const summaryOf = (data: unknown) => ({ kind: typeof data, length: typeof data === 'string' ? data.length : undefined })
