import { indexTargetKey, type IndexOwner } from '../engine/index-databases.ts'
import type { IndexSearchParams } from '../engine/search-records.ts'
import {
  IndexFetchError,
  type IndexFetches,
  type IndexFetchOp,
  type IndexSearchKind,
  type IndexTarget,
  type PageMessage,
  type WorkerMessage,
} from './index-protocol.ts'
import { type IndexFetcher, type IndexStore, WorkspaceIndex, type WorkspaceIndexOptions } from './workspace-index.ts'

export interface PagePort {
  postMessage: (message: WorkerMessage) => void
}

interface PortEntry {
  port: PagePort
  target: IndexTarget | undefined
  /** The time of the page's last message. */
  lastSeen: number
  /** The workspace that the page showed before it stopped responding. */
  suspended: IndexTarget | undefined
}

interface IndexEntry {
  index: WorkspaceIndex
  target: IndexTarget
  slug: string
  ports: Set<PortEntry>
  releaseTimer: ReturnType<typeof setTimeout> | undefined
}

interface WaitingFetch {
  entry: PortEntry
  resolve: (data: unknown) => void
  reject: (error: Error) => void
  timer: ReturnType<typeof setTimeout>
}

/** Thrown if a page was closed or doesn't respond. The request can then be sent to another page. */
class PortGoneError extends Error {}

interface SearchIndexHostDependencies {
  createStore: (target: IndexTarget) => IndexStore
  deleteDatabases: (shouldDelete: (owner: IndexOwner) => boolean) => Promise<void>
  indexOptions?: Partial<WorkspaceIndexOptions>
  /** How long an index stays in memory after its last page was closed. */
  releaseDelayMs?: number
  fetchTimeoutMs?: number
  /** After this time without a message, a page is considered closed. */
  portTimeoutMs?: number
  now?: () => number
}

const MINUTE = 60_000

/** The worker's side. It has one index for each user and workspace, shared by all pages that show it. */
export class SearchIndexHost {
  readonly #dependencies: Required<SearchIndexHostDependencies>
  readonly #ports = new Map<PagePort, PortEntry>()
  readonly #indexes = new Map<string, IndexEntry>()
  readonly #fetches = new Map<number, WaitingFetch>()
  #lastFetchId = 0
  #sweepTimer: ReturnType<typeof setInterval> | undefined

  constructor(dependencies: SearchIndexHostDependencies) {
    this.#dependencies = {
      indexOptions: {},
      releaseDelayMs: MINUTE,
      fetchTimeoutMs: MINUTE,
      portTimeoutMs: 10 * MINUTE,
      now: () => Date.now(),
      ...dependencies,
    }
  }

  /** Returns the handler for the page's messages. */
  connect(port: PagePort): (message: PageMessage) => void {
    const { now, portTimeoutMs } = this.#dependencies
    const entry: PortEntry = { port, target: undefined, lastSeen: now(), suspended: undefined }
    this.#ports.set(port, entry)
    this.#sweepTimer ??= setInterval(() => this.sweep(), Math.min(portTimeoutMs, MINUTE))
    port.postMessage({ type: 'hello' })
    return (message) => this.handle(entry, message)
  }

  disconnect(port: PagePort): void {
    const entry = this.#ports.get(port)
    if (!entry) return
    this.#ports.delete(port)
    this.detach(entry)
    for (const [id, fetch] of this.#fetches) {
      if (fetch.entry !== entry) continue
      this.#settle(id)?.reject(new PortGoneError('tab closed'))
    }
  }

  handle(entry: PortEntry, message: PageMessage): void {
    entry.lastSeen = this.#dependencies.now()
    if (!this.#ports.has(entry.port)) {
      if (message.type === 'close') return
      this.#ports.set(entry.port, entry)
      const { suspended } = entry
      entry.suspended = undefined
      if (suspended && message.type !== 'attach' && message.type !== 'detach') this.attach(entry, suspended)
    }
    switch (message.type) {
      case 'attach':
        this.attach(entry, message.target)
        break
      case 'detach':
        this.detach(entry)
        break
      case 'close':
        this.disconnect(entry.port)
        break
      case 'poke':
        this.#indexOf(entry)?.requestSync()
        break
      case 'search':
        void this.search(entry, message.id, message.kind, message.params)
        break
      case 'fetch-result': {
        const fetch = this.#settle(message.id)
        if (message.ok) fetch?.resolve(message.data)
        else fetch?.reject(new IndexFetchError(message.message, message.status))
        break
      }
      case 'wipe':
        void this.wipe(entry, message.id)
        break
      case 'forget':
        void this.forget(message.workspaceId)
        break
      case 'prune':
        void this.prune(message.userId, message.workspaceIds)
        break
      default: // Pings only update `lastSeen`. Unknown messages come from a newer page.
    }
  }

  #indexOf({ target }: PortEntry): WorkspaceIndex | undefined {
    return target && this.#indexes.get(indexTargetKey(target))?.index
  }

  attach(entry: PortEntry, target: IndexTarget): void {
    const key = indexTargetKey(target)
    if (entry.target && indexTargetKey(entry.target) !== key) this.detach(entry)
    entry.target = target
    const held = this.#indexes.get(key) ?? this.#createIndex(key, target)
    held.slug = target.workspaceSlug
    clearTimeout(held.releaseTimer)
    held.releaseTimer = undefined
    held.ports.add(entry)
    entry.port.postMessage({ type: 'serving', key, serving: held.index.isServing() })
    held.index.requestSync()
  }

  #createIndex(key: string, target: IndexTarget): IndexEntry {
    const { createStore, indexOptions } = this.#dependencies
    const options = { ...indexOptions, onChange: () => this.#broadcastServing(key) }
    const index = new WorkspaceIndex(key, createStore(target), this.#fetcherFor(key), options)
    const held: IndexEntry = {
      index,
      target,
      slug: target.workspaceSlug,
      ports: new Set(),
      releaseTimer: undefined,
    }
    this.#indexes.set(key, held)
    // Deferred, because the start needs a page for its requests, and this one hasn't been added yet.
    queueMicrotask(() => void index.start())
    return held
  }

  detach(entry: PortEntry): void {
    if (!entry.target) return
    const key = indexTargetKey(entry.target)
    entry.target = undefined
    const held = this.#indexes.get(key)
    held?.ports.delete(entry)
    if (!held || held.ports.size > 0 || held.releaseTimer !== undefined) return
    held.releaseTimer = setTimeout(() => {
      if (held.ports.size > 0 || this.#indexes.get(key) !== held) return
      this.#indexes.delete(key)
      void held.index.dispose()
    }, this.#dependencies.releaseDelayMs)
  }

  /** Returns null if the search fails. The page then uses the server. */
  async search(entry: PortEntry, id: number, kind: IndexSearchKind, params: IndexSearchParams): Promise<void> {
    const index = this.#indexOf(entry)
    const answer = kind === 'issues' ? index?.searchIssues(params) : index?.searchProjects(params)
    const result = (await answer?.catch(() => null)) ?? null
    entry.port.postMessage({ type: 'search-result', id, result })
  }

  async wipe(entry: PortEntry, id: number): Promise<void> {
    await this.#destroyIndexes(() => true)
    await this.#deleteDatabases(() => true)
    entry.port.postMessage({ type: 'wiped', id })
  }

  async forget(workspaceId: string): Promise<void> {
    await this.#destroyIndexes(({ target }) => target.workspaceId === workspaceId)
    await this.#deleteDatabases((owner) => owner.workspaceId === workspaceId)
  }

  /**
   * Deletes the user's other indexes. Keeps those of the given workspaces, and those that a page shows, because the
   * list of workspaces may be outdated.
   */
  async prune(userId: string, workspaceIds: readonly string[]): Promise<void> {
    const kept = new Set(workspaceIds.map((workspaceId) => indexTargetKey({ userId, workspaceId })))
    for (const [key, { ports }] of this.#indexes) if (ports.size > 0) kept.add(key)
    await this.#destroyIndexes(({ target }) => !kept.has(indexTargetKey(target)))
    await this.#deleteDatabases((owner) => !kept.has(indexTargetKey(owner)))
  }

  async #deleteDatabases(shouldDelete: (owner: IndexOwner) => boolean): Promise<void> {
    await this.#dependencies.deleteDatabases(shouldDelete).catch(() => {})
  }

  async #destroyIndexes(isMeant: (entry: IndexEntry) => boolean): Promise<void> {
    const chosen = [...this.#indexes].filter(([, held]) => isMeant(held))
    for (const [key, { ports, releaseTimer }] of chosen) {
      this.#indexes.delete(key)
      clearTimeout(releaseTimer)
      for (const entry of ports) {
        entry.target = undefined
        entry.port.postMessage({ type: 'serving', key, serving: false })
      }
    }
    await Promise.allSettled(chosen.map(([, { index }]) => index.dispose(true)))
  }

  #broadcastServing(key: string): void {
    const held = this.#indexes.get(key)
    if (!held) return
    const serving = held.index.isServing()
    for (const { port } of held.ports) port.postMessage({ type: 'serving', key, serving })
  }

  #fetcherFor(key: string): IndexFetcher {
    return {
      manifest: () => this.#requestFromTab(key, 'manifest', {}),
      snapshot: (afterNumber, limit) => this.#requestFromTab(key, 'snapshot', { afterNumber, limit }),
      changes: (cursor, limit) => this.#requestFromTab(key, 'changes', { cursor, limit }),
    }
  }

  /** Sends a request to the most recently active page. If that page is closed, another one gets the same request. */
  async #requestFromTab<Op extends IndexFetchOp>(
    key: string,
    op: Op,
    params: IndexFetches[Op]['params'],
  ): Promise<IndexFetches[Op]['data']> {
    const pages = [...(this.#indexes.get(key)?.ports ?? [])].toSorted((one, other) => other.lastSeen - one.lastSeen)
    for (const entry of pages) {
      const slug = this.#indexes.get(key)?.slug
      const isThere = this.#ports.has(entry.port) && entry.target && indexTargetKey(entry.target) === key
      if (!isThere || slug === undefined) continue
      try {
        return (await this.#send(entry, op, slug, params)) as IndexFetches[Op]['data']
      } catch (error) {
        if (!(error instanceof PortGoneError)) throw error
      }
    }
    throw new Error('no tab is attached to this workspace')
  }

  #send<Op extends IndexFetchOp>(
    entry: PortEntry,
    op: Op,
    workspaceSlug: string,
    params: IndexFetches[Op]['params'],
  ): Promise<unknown> {
    const id = ++this.#lastFetchId
    return new Promise((resolve, reject) => {
      const timer = setTimeout(
        () => this.#settle(id)?.reject(new PortGoneError('tab did not answer')),
        this.#dependencies.fetchTimeoutMs,
      )
      this.#fetches.set(id, { entry, resolve, reject, timer })
      entry.port.postMessage({ type: 'fetch', id, op, workspaceSlug, params })
    })
  }

  /**
   * Removes a delegated request from the waiting ones and returns it. Undefined if it has already been settled, for
   * example by a timeout.
   */
  #settle(id: number): WaitingFetch | undefined {
    const fetch = this.#fetches.get(id)
    clearTimeout(fetch?.timer)
    this.#fetches.delete(id)
    return fetch
  }

  /** Suspends pages that don't respond. Their target is restored when they send another message. */
  sweep(): void {
    const { now, portTimeoutMs } = this.#dependencies
    const cutOff = now() - portTimeoutMs
    for (const entry of this.#ports.values()) {
      if (entry.lastSeen >= cutOff) continue
      const { target } = entry
      this.disconnect(entry.port)
      entry.suspended = target
    }
  }

  /** Closes all indexes. Only for tests, because the worker itself never stops. */
  async stop(): Promise<void> {
    clearInterval(this.#sweepTimer)
    for (const port of this.#ports.keys()) this.disconnect(port)
    const held = [...this.#indexes.values()]
    this.#indexes.clear()
    for (const { releaseTimer } of held) clearTimeout(releaseTimer)
    await Promise.allSettled(held.map(({ index }) => index.dispose()))
  }
}
