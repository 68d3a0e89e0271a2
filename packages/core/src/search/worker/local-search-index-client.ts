import { ApiError } from '../../api/api-error.ts'
import type { api } from '../../api/client.ts'
import { messageOf } from '../../lib/message-of.ts'
import { deleteSearchIndexDatabases, type IndexOwner, indexTargetKey } from '../engine/index-databases.ts'
import type { IndexSearchParams } from '../engine/search-records.ts'
import type { IndexSearchKind, IndexSearchResult, IndexTarget, PageMessage, WorkerMessage } from './index-protocol.ts'
import type { WorkerChannel } from './start-search-index-worker.ts'

/**
 * How often the page tells the worker that it is still open. Must be well below the time after which the worker
 * considers a page closed.
 */
const PING_INTERVAL_MS = 60_000
/** How long to wait for the worker's results before the server is used instead. */
const SEARCH_TIMEOUT_MS = 3000
const WIPE_TIMEOUT_MS = 5000

type IndexApi = Pick<typeof api, 'getSearchIndexManifest' | 'getSearchIndexSnapshot' | 'getSearchIndexChanges'>

/**
 * The page's side of the search index: tells the worker which workspace is shown, sends searches, and makes server
 * requests for it.
 */
export class LocalSearchIndexClient {
  readonly #getApi: () => IndexApi
  readonly #startWorker: () => WorkerChannel | null
  #channel: WorkerChannel | undefined
  /** Whether the worker has failed. It isn't restarted until the page is reloaded. */
  #failed = false
  #helloReceived = false
  #target: IndexTarget | undefined
  /** Whether the worker can answer searches for the target. */
  #serving = false
  #lastId = 0
  readonly #searches = new Map<number, (result: IndexSearchResult) => void>()
  readonly #wipes = new Map<number, () => void>()
  /** The running search of each kind. The worker can't cancel a search, so the next one waits for it. */
  readonly #running: Partial<Record<IndexSearchKind, Promise<unknown>>> = {}

  constructor(getApi: () => IndexApi, startWorker: () => WorkerChannel | null) {
    this.#getApi = getApi
    this.#startWorker = startWorker
  }

  attach(target: IndexTarget): void {
    const held = this.#target
    const isSame = held !== undefined && indexTargetKey(held) === indexTargetKey(target)
    if (isSame && held.workspaceSlug === target.workspaceSlug) return
    if (!isSame) this.#serving = false
    this.#target = target
    this.#ensureChannel()?.post({ type: 'attach', target })
    requestPersistentStorage()
  }

  detach(): void {
    if (!this.#target) return
    this.#dropTarget()
    this.#channel?.post({ type: 'detach' })
  }

  /** Tells the worker that there are changes on the server. */
  poke(): void {
    if (this.#target) this.#channel?.post({ type: 'poke' })
  }

  isServing(): boolean {
    return this.#serving && this.#helloReceived && !this.#failed
  }

  /**
   * Searches issues in the local index. Resolves to null if the server must be used instead. Rejects if the signal is
   * aborted.
   */
  searchIssues(params: IndexSearchParams, signal?: AbortSignal): Promise<IndexSearchResult> {
    return this.#search('issues', params, signal)
  }

  searchProjects(params: IndexSearchParams, signal?: AbortSignal): Promise<IndexSearchResult> {
    return this.#search('projects', params, signal)
  }

  async #search(kind: IndexSearchKind, params: IndexSearchParams, signal?: AbortSignal): Promise<IndexSearchResult> {
    signal?.throwIfAborted()
    while (this.#running[kind]) {
      await this.#running[kind]
      // The user may have continued typing during the wait.
      signal?.throwIfAborted()
    }
    const channel = this.#channel
    if (!channel || !this.#target || !this.isServing()) return null
    const searching = this.#post(channel, kind, params)
    this.#running[kind] = searching
    try {
      return await searching
    } finally {
      delete this.#running[kind]
    }
  }

  #post(channel: WorkerChannel, kind: IndexSearchKind, params: IndexSearchParams): Promise<IndexSearchResult> {
    const id = ++this.#lastId
    const { q, limit, offset, include_closed, include_archived } = params
    return new Promise((resolve) => {
      const end = (result: IndexSearchResult) => {
        clearTimeout(timer)
        this.#searches.delete(id)
        resolve(result)
      }
      const timer = setTimeout(() => end(null), SEARCH_TIMEOUT_MS)
      this.#searches.set(id, end)
      channel.post({ type: 'search', id, kind, params: { q, limit, offset, include_closed, include_archived } })
    })
  }

  /** Deletes all indexes of all users on this device. */
  async wipe(): Promise<void> {
    this.#dropTarget()
    const channel = this.#usableChannel()
    if (channel) {
      const id = ++this.#lastId
      await new Promise<void>((resolve) => {
        const timer = setTimeout(resolve, WIPE_TIMEOUT_MS)
        this.#wipes.set(id, () => {
          clearTimeout(timer)
          resolve()
        })
        channel.post({ type: 'wipe', id })
      })
      this.#wipes.delete(id)
    }
    // Deletes the databases from the page too, in case the worker is missing or doesn't respond. Skips the current
    // index, because somebody may have signed in meanwhile.
    await deleteSearchIndexDatabases((owner) => !this.#isShown(owner))
  }

  /** Deletes all indexes of one workspace. */
  async forget(workspaceId: string): Promise<void> {
    if (this.#target?.workspaceId === workspaceId) this.#dropTarget()
    this.#usableChannel()?.post({ type: 'forget', workspaceId })
    await deleteSearchIndexDatabases((owner) => owner.workspaceId === workspaceId)
  }

  /** Deletes indexes that don't belong to any of the user's workspaces. */
  async prune(userId: string, workspaceIds: readonly string[]): Promise<void> {
    const channel = this.#usableChannel()
    if (channel) {
      channel.post({ type: 'prune', userId, workspaceIds })
      return
    }
    const isListed = (owner: IndexOwner) => owner.userId === userId && workspaceIds.includes(owner.workspaceId)
    await deleteSearchIndexDatabases((owner) => !isListed(owner) && !this.#isShown(owner))
  }

  #isShown(owner: IndexOwner): boolean {
    return this.#target !== undefined && indexTargetKey(owner) === indexTargetKey(this.#target)
  }

  #dropTarget(): void {
    this.#target = undefined
    this.#serving = false
  }

  #usableChannel(): WorkerChannel | undefined {
    return this.#helloReceived && !this.#failed ? this.#channel : undefined
  }

  #ensureChannel(): WorkerChannel | undefined {
    if (this.#channel || this.#failed) return this.#channel
    const channel = this.#tryToStart()
    if (!channel) {
      this.#failed = true
      return undefined
    }
    this.#channel = channel
    channel.onMessage((message) => this.#handle(message))
    channel.onError(() => {
      this.#failed = true
      this.#serving = false
      for (const end of this.#searches.values()) end(null)
    })
    const post = (message: PageMessage) => channel.post(message)
    setInterval(() => post({ type: 'ping' }), PING_INTERVAL_MS)
    addEventListener('pagehide', () => post({ type: 'close' }))
    addEventListener('pageshow', ({ persisted }) => {
      if (persisted && this.#target) post({ type: 'attach', target: this.#target })
    })
    return channel
  }

  #tryToStart(): WorkerChannel | null {
    try {
      return this.#startWorker()
    } catch {
      return null
    }
  }

  #handle(message: WorkerMessage): void {
    switch (message.type) {
      case 'hello':
        this.#helloReceived = true
        break
      case 'serving':
        if (this.#target && message.key === indexTargetKey(this.#target)) this.#serving = message.serving
        break
      case 'search-result':
        if (this.#searches.has(message.id) && message.result === null) this.#serving = false
        this.#searches.get(message.id)?.(message.result)
        break
      case 'wiped':
        this.#wipes.get(message.id)?.()
        break
      case 'fetch':
        void this.#runFetch(message)
        break
      default: // an unknown message from a newer worker
    }
  }

  /** Makes a server request for the worker, with the page's session. */
  async #runFetch(message: Extract<WorkerMessage, { type: 'fetch' }>): Promise<void> {
    const { id } = message
    try {
      const data = await this.#fetch(message)
      this.#channel?.post({ type: 'fetch-result', id, ok: true, data })
    } catch (error) {
      const status = error instanceof ApiError ? { status: error.status } : {}
      this.#channel?.post({
        type: 'fetch-result',
        id,
        ok: false,
        ...status,
        message: messageOf(error) || String(error),
      })
    }
  }

  #fetch({ op, workspaceSlug, params }: Extract<WorkerMessage, { type: 'fetch' }>): Promise<unknown> {
    const server = this.#getApi()
    const { afterNumber = 0, cursor = '', limit } = params
    const page = { workspaceSlug, ...(limit !== undefined && { limit }) }
    if (op === 'manifest') return server.getSearchIndexManifest({ workspaceSlug })
    if (op === 'snapshot') return server.getSearchIndexSnapshot({ ...page, afterNumber })
    return server.getSearchIndexChanges({ ...page, cursor })
  }
}

/**
 * Asks the browser not to delete the indexes when the disk is full. A refusal doesn't matter, because they can be
 * rebuilt.
 */
function requestPersistentStorage(): void {
  if (typeof navigator !== 'undefined' && 'storage' in navigator) navigator.storage.persist().catch(() => {})
}
