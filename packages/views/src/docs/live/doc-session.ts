import { HocuspocusProvider, WebSocketStatus } from '@hocuspocus/provider'
import type { DocCollabTicket } from '@quorvel/core/api/endpoints/collab-ticket.ts'
import type { Awareness } from 'y-protocols/awareness'
import { applyUpdate, Doc } from 'yjs'
import { collaboratorsIn, type DocCollaborator } from './collaborators.ts'
import { markdownOf, normalized, seedText, updateOf } from './edited-content.ts'
import { keyOf, requestTicket, type LiveTarget } from './live-info.ts'
import { acquireSocket, releaseSocket } from './shared-sockets.ts'
import { UnsentText } from './unsent-text.ts'

const TICKET_MARGIN_MS = 30_000
const REJOIN_BASE_MS = 1000
const REJOIN_MAX_MS = 30_000
/** The server's word for: show me a new ticket. */
const REAUTHENTICATE_REASON = 'reauthenticate'
const RESET_REASON = 'document-reset'

/** Replaced on every change, never changed in place. */
export interface DocSessionState {
  /** The text is there, from what was saved or from a sync. */
  ready: boolean
  synced: boolean
  connected: boolean
  collaborators: readonly DocCollaborator[]
  /** The server has begun the text anew: only a new session shows it. */
  reset: boolean
  /** The server hasn't confirmed for a while what was typed here, so the text is also kept on this machine. */
  unsent: boolean
}

export interface DocSessionStart extends LiveTarget {
  /** The name under which the server knows the text. */
  document: string
  /** An answer that nobody has used yet. */
  seed?: DocCollabTicket | undefined
  onReset: (session: DocSession) => void
}

/** A text as the server has saved it. */
export interface SavedCopy {
  content: string
  /** Descriptions of issues have none. */
  revision?: number | undefined
  /** The revision that `content` belongs to, where newer ones were announced without their text. */
  contentRevision?: number | undefined
}

let lastSessionId = 0

const isUsable = (ticket: DocCollabTicket | undefined): ticket is DocCollabTicket =>
  ticket !== undefined && Date.parse(ticket.expiresAt) > Date.now() + TICKET_MARGIN_MS

/** One text that is written live. It outlives the page that shows it, so that who comes back finds it as it is. */
export class DocSession {
  readonly id = ++lastSessionId
  readonly key: string
  readonly ydoc = new Doc()
  readonly provider: HocuspocusProvider & { awareness: Awareness }
  /** Whether somebody at this page has changed the text. */
  edited = false
  readonly unsentText: UnsentText
  /** No page may join it any more. */
  dropped = false
  readonly #start: DocSessionStart
  readonly #listeners = new Set<() => void>()
  #state: DocSessionState
  #ticket: DocCollabTicket | undefined
  #users = 0
  #keep: ReturnType<typeof setTimeout> | undefined
  #destroyed = false
  #rejoins = 0
  #rejoinTimer: ReturnType<typeof setTimeout> | undefined
  #signature = ''
  #announced: SavedCopy | undefined
  #held: SavedCopy | undefined

  constructor(start: DocSessionStart) {
    this.#start = start
    this.key = keyOf(start)
    this.#ticket = start.seed
    const ready = this.#seed(start.seed?.state)
    const socket = acquireSocket(start.collabUrl)
    const connected = socket.status === WebSocketStatus.Connected
    this.#state = { ready, synced: false, connected, collaborators: [], reset: false, unsent: false }
    this.unsentText = new UnsentText({
      docId: start.docId,
      kind: start.kind,
      read: () => markdownOf(this.ydoc),
      readBase: () => this.heldCopy()?.content ?? seedText(start.seed?.state) ?? '',
      onKept: (unsent) => this.update({ unsent }),
    })
    this.provider = new HocuspocusProvider({
      name: start.document,
      document: this.ydoc,
      websocketProvider: socket,
      token: () => this.#token(),
      onSynced: ({ state }) => {
        if (!state) return
        this.#rejoins = 0
        this.update({ synced: true, ready: true })
      },
      onMessage: () => {
        // Texts arrive in order: whatever comes over the connection after an announcement proves that the announced text is here.
        if (this.provider.synced) this.#held = this.#announced
      },
      onUnsyncedChanges: ({ number }) => {
        if (number === 0) this.unsentText.drop()
      },
      onStatus: ({ status }) => this.update({ connected: status === WebSocketStatus.Connected }),
      onClose: ({ event }) => this.#closed(event.reason),
    }) as DocSession['provider']
    this.ydoc.on('update', (_update: Uint8Array, origin: unknown) => {
      if (origin === this.provider) return
      this.edited = true
      this.unsentText.edited()
    })
    this.provider.awareness.on('change', this.updateCollaborators)
    this.provider.attach()
  }

  getState = (): DocSessionState => this.#state

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  /** Hears every movement of every caret. */
  watchAwareness = (listener: () => void): (() => void) => {
    const { awareness } = this.provider
    awareness.on('change', listener)
    return () => awareness.off('change', listener)
  }

  update(patch: Partial<DocSessionState>): void {
    const next = { ...this.#state, ...patch }
    const names = Object.keys(patch) as (keyof DocSessionState)[]
    if (names.every((name) => next[name] === this.#state[name])) return
    this.#state = next
    if (next.reset) this.#start.onReset(this)
    for (const listener of this.#listeners) listener()
  }

  updateCollaborators = (): void => {
    const collaborators = collaboratorsIn(this.provider.awareness.getStates(), this.ydoc.clientID)
    const signature = JSON.stringify(collaborators)
    if (signature === this.#signature) return
    this.#signature = signature
    this.update({ collaborators })
  }

  /** Shows a new ticket over the connection that is open, and keeps what was typed here. */
  rejoin(): void {
    if (this.#destroyed || this.#rejoinTimer !== undefined) return
    const delay = Math.min(REJOIN_MAX_MS, REJOIN_BASE_MS * 2 ** this.#rejoins)
    this.#rejoins += 1
    this.#rejoinTimer = setTimeout(() => void this.#joinAgain(), delay)
  }

  /** To be told of each copy that the server is known to have saved. */
  announce(copy: SavedCopy): void {
    this.#announced = copy
  }

  /** The last saved copy that this text is known to contain. `latest` is the one that the page knows. */
  heldCopy(latest: SavedCopy | undefined = this.#announced): SavedCopy | undefined {
    if (this.#held) return this.#held
    const seed = seedText(this.#start.seed?.state)
    return latest && seed !== undefined && seed === normalized(latest.content)
      ? { ...latest, revision: latest.contentRevision }
      : undefined
  }

  get idle(): boolean {
    return this.#users === 0
  }

  retain(): void {
    clearTimeout(this.#keep)
    this.#users += 1
    const { awareness } = this.provider
    if (awareness.getLocalState() === null) awareness.setLocalState({})
  }

  /** Gives a page's hold back. Answers whether the session now waits for somebody to return, until `end` is called. */
  release(keepFor: number, end: () => void): boolean {
    this.#users = Math.max(0, this.#users - 1)
    if (this.#users > 0) return false
    if (this.dropped) {
      this.destroy()
      return false
    }
    // Who reads something else is not in this text.
    this.provider.awareness.setLocalState(null)
    this.#keep = setTimeout(end, keepFor)
    return true
  }

  destroy(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    this.unsentText.end()
    clearTimeout(this.#keep)
    clearTimeout(this.#rejoinTimer)
    this.provider.awareness.off('change', this.updateCollaborators)
    this.provider.destroy()
    this.ydoc.destroy()
    releaseSocket(this.#start.collabUrl)
    this.#listeners.clear()
  }

  /** Lays in what was last saved, so that the text shows before the connection stands. */
  #seed(state: string | undefined): boolean {
    if (!state) return false
    try {
      applyUpdate(this.ydoc, updateOf(state))
      return true
    } catch {
      return false
    }
  }

  async #token(): Promise<string> {
    const held = this.#ticket
    // A ticket serves one connection.
    this.#ticket = undefined
    const { enabled, token } = isUsable(held) ? held : await requestTicket(this.#start)
    if (!enabled) throw new Error('live editing is off')
    const epoch: unknown = this.ydoc.getMap('meta').get('epoch')
    return JSON.stringify({ ticket: token, ...(typeof epoch === 'string' && { epoch }) })
  }

  #closed(reason: string): void {
    if (reason === RESET_REASON) this.update({ reset: true })
    if (reason !== REAUTHENTICATE_REASON) return
    this.update({ synced: false })
    this.rejoin()
  }

  async #joinAgain(): Promise<void> {
    let ticket: DocCollabTicket
    try {
      ticket = await requestTicket(this.#start)
    } catch {
      this.#rejoinTimer = undefined
      this.rejoin()
      return
    }
    this.#rejoinTimer = undefined
    if (this.#destroyed || !ticket.enabled) return
    this.#ticket = ticket
    await this.provider.sendToken()
    if (!this.#destroyed) this.provider.startSync()
  }
}
