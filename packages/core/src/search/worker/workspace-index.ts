/*
 * Keeps a copy of a workspace's issues, comments and projects in a store and in an in-memory
 * engine, and answers searches from the two. Every sync runs through `sync` and, under a lock,
 * `#syncOnce`: it downloads a missing copy or reloads an outdated one, then fetches changes until
 * there are no more. Each downloaded page is written to the store together with its cursor before
 * it goes into memory, so the store is what a later sync resumes from. Errors decide whether the
 * copy is rebuilt, dropped or retried. Disposal is final, and running work notices it at its next
 * check.
 */
import { DB_PREFIX } from '../engine/index-databases.ts'
import { SearchIndexEngine } from '../engine/search-index-engine.ts'
import {
  type BootstrapProgress,
  emptyIndexMeta,
  type IdbIndexStore,
  type IndexMeta,
} from '../engine/search-index-store.ts'
import type {
  IndexedComment,
  IndexedIssue,
  IndexedProject,
  IndexRecords,
  IndexSearchParams,
} from '../engine/search-records.ts'
import { toSearchIssueResult, toSearchProjectResult } from '../engine/search-result-rows.ts'
import { IndexFetchError, type IndexFetches, type IndexSearchResult } from './index-protocol.ts'

/**
 * Applied twice: to the size that the server announces before the download, and to the engine's
 * own count whenever records are added.
 */
const DEFAULT_MAX_TEXT_BYTES = 500 * 1024 * 1024
const SNAPSHOT_PAGE_SIZE = 200
const CHANGES_PAGE_SIZE = 500
const HOUR = 3_600_000

export interface WorkspaceIndexOptions {
  /** The maximum size of titles, descriptions and comments in UTF-8. */
  maxTextBytes: number
  /**
   * The time of the refusal is stored, so this wait also holds after a restart.
   */
  tooLargeRecheckMs: number
  /** The delay after the server has refused access. */
  unavailableRetryMs: number
  /**
   * The default is half of `staleAfterMs`, so one missed poll alone doesn't take the index out of
   * use.
   */
  pollIntervalMs: number
  /** How long an index is used after its last successful sync. */
  staleAfterMs: number
  syncDebounceMs: number
  retryBaseMs: number
  /**
   * The limit before the random factor, which can lengthen the wait by up to half.
   */
  retryMaxMs: number
  now: () => number
  random: () => number
  /**
   * Must settle only after `work` has, because the next round begins then.
   */
  withLock: (name: string, work: () => Promise<void>) => Promise<void>
  /**
   * Called on each change of state and after syncs, even if `isServing` gives the same answer as
   * before.
   */
  onChange: () => void
}

const defaultWorkspaceIndexOptions: WorkspaceIndexOptions = {
  maxTextBytes: DEFAULT_MAX_TEXT_BYTES,
  tooLargeRecheckMs: 24 * HOUR,
  unavailableRetryMs: HOUR,
  pollIntervalMs: 300_000,
  staleAfterMs: 600_000,
  syncDebounceMs: 2000,
  retryBaseMs: 5000,
  retryMaxMs: 300_000,
  now: () => Date.now(),
  random: () => Math.random(),
  withLock: (_name, work) => work(),
  onChange: () => {},
}

export interface IndexFetcher {
  manifest: () => Promise<IndexFetches['manifest']['data']>
  snapshot: (afterNumber: number, limit: number) => Promise<IndexFetches['snapshot']['data']>
  changes: (cursor: string, limit: number) => Promise<IndexFetches['changes']['data']>
}

export type IndexStore = Pick<
  IdbIndexStore,
  'readMeta' | 'loadAll' | 'write' | 'reset' | 'getIssues' | 'getComments' | 'getProjects' | 'destroy' | 'close'
>

/**
 * Searches are answered only in `ready`, and `disposed` is never left. `too_large` can be
 * recognised again from the stored meta, while `unavailable` is known only in memory.
 */
type IndexState = 'idle' | 'loading' | 'bootstrapping' | 'ready' | 'too_large' | 'unavailable' | 'disposed'

/**
 * Leads to a refusal that is remembered, not to a retry.
 */
class OverBudgetError extends Error {}

/** Picks the records from a response and leaves out its other fields. */
const recordsOf = ({
  issues,
  comments,
  projects,
}: { [Name in keyof IndexRecords]: readonly unknown[] }): IndexRecords => ({
  issues: issues as IndexedIssue[],
  comments: comments as IndexedComment[],
  projects: projects as IndexedProject[],
})

/** A user's index of one workspace: stored on disk, loaded into memory and synchronised with the server. */
export class WorkspaceIndex {
  readonly #key: string
  readonly #store: IndexStore
  readonly #fetcher: IndexFetcher
  readonly #options: WorkspaceIndexOptions
  readonly #engine = new SearchIndexEngine()
  #state: IndexState = 'idle'
  /** The cursor of the data in memory. The stored index may be newer if another page's worker has updated it. */
  #loadedCursor: string | undefined
  #lastSyncOkAt: number | undefined
  /**
   * Never cleared. A success outdates it by having a time that is the same or later.
   */
  #lastErrorAt: number | undefined
  #failures = 0
  #running: Promise<void> | undefined
  #isWantedAgain = false
  /** Waits for more sync requests, or for the next retry. */
  #timer: ReturnType<typeof setTimeout> | undefined
  #poll: ReturnType<typeof setInterval> | undefined

  constructor(key: string, store: IndexStore, fetcher: IndexFetcher, options: Partial<WorkspaceIndexOptions> = {}) {
    this.#key = key
    this.#store = store
    this.#fetcher = fetcher
    this.#options = { ...defaultWorkspaceIndexOptions, ...options }
  }

  get currentState(): IndexState {
    return this.#state
  }

  async start(): Promise<void> {
    // Also covers an index that was disposed before its deferred start.
    if (this.#state !== 'idle') return
    this.#setState('loading')
    // Besides looking for changes, this brings an index back after `too_large` or `unavailable`,
    // which schedule no retry. Polls return early until the waiting time is over.
    this.#poll = setInterval(() => this.requestSync(), this.#options.pollIntervalMs)
    await this.sync()
  }

  /** Merges several requests into one sync. Does nothing while a failed sync is waiting for its retry. */
  requestSync(): void {
    if (this.#isDisposed() || this.#timer !== undefined) return
    this.#syncAfter(this.#options.syncDebounceMs)
  }

  #syncAfter(delay: number): void {
    if (this.#isDisposed()) return
    // Replaces a waiting timer, whereas `requestSync` leaves it alone and so can't shorten a retry
    // delay.
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => {
      // Cleared before the sync starts, so that requests made during it can set a new timer.
      this.#timer = undefined
      void this.sync()
    }, delay)
  }

  /** Requests during a sync cause exactly one more sync. */
  sync(): Promise<void> {
    if (this.#isDisposed()) return Promise.resolve()
    if (this.#running) {
      this.#isWantedAgain = true
      // The promise covers the additional round as well, so the caller waits until its own request
      // has been served.
      return this.#running
    }
    this.#running = this.#runSyncs().finally(() => {
      this.#running = undefined
    })
    return this.#running
  }

  async #runSyncs(): Promise<void> {
    do {
      // Reset before the work, so that a request that arrives in the middle of it leads to another
      // round.
      this.#isWantedAgain = false
      // The lock is taken anew for each round, which lets another worker have a turn in between.
      await this.#options.withLock(`${DB_PREFIX}:${this.#key}`, () => this.#syncOnce())
    } while (this.#isWantedAgain && !this.#isDisposed())
  }

  async #syncOnce(): Promise<void> {
    // The index may have been disposed while it waited for the lock.
    if (this.#isDisposed()) return
    const { now, unavailableRetryMs, tooLargeRecheckMs, onChange } = this.#options
    try {
      // Read again on every sync, because another worker may have changed the stored index since.
      let meta = await this.#store.readMeta()
      // Also true for a new store, which has no meta yet.
      if (meta?.schemaVersion !== emptyIndexMeta.schemaVersion) {
        meta = emptyIndexMeta
        await this.#empty(meta)
      }
      const isRefused = this.#state === 'unavailable'
      if (isRefused && now() - (this.#lastErrorAt ?? 0) < unavailableRetryMs) return

      if (meta.cursor === undefined) {
        if (meta.tooLargeAt !== undefined && now() - meta.tooLargeAt < tooLargeRecheckMs) {
          this.#setState('too_large')
          return
        }
        meta = await this.#bootstrap(meta)
      } else if (meta.cursor !== this.#loadedCursor) {
        await this.#reloadFromStore()
        this.#loadedCursor = meta.cursor
      }
      // There is no cursor if disposal interrupted the download.
      if (meta.cursor === undefined || this.#isDisposed()) return
      this.#setState('ready')
      // Needed after a download too: the cursor dates from before the first page, so this fetches
      // what changed in the meantime. An index that has never synced isn't served until this ends.
      await this.#catchUp(meta.cursor)
      this.#lastSyncOkAt = now()
      this.#failures = 0
    } catch (error) {
      if (error instanceof OverBudgetError) await this.#declineTooLarge()
      else await this.#handleFailure(error)
    }
    // Reported even if the state is the same, since the times of syncs and failures also affect
    // `isServing`.
    if (!this.#isDisposed()) onChange()
  }

  /** Downloads the initial data, or continues an interrupted download. */
  async #bootstrap(meta: IndexMeta): Promise<IndexMeta> {
    let progress: BootstrapProgress
    if (meta.bootstrap) {
      progress = meta.bootstrap
      // The pages that were stored before the interruption aren't requested again, so memory has
      // to get them from the store.
      await this.#reloadFromStore()
    } else {
      const { text_bytes, cursor } = await this.#fetcher.manifest()
      if (text_bytes > this.#options.maxTextBytes) throw new OverBudgetError()
      progress = { cursor, afterNumber: 0 }
      await this.#empty({ ...emptyIndexMeta, bootstrap: progress })
    }
    this.#setState('bootstrapping')
    while (!this.#isDisposed()) {
      const page = await this.#fetcher.snapshot(progress.afterNumber, SNAPSHOT_PAGE_SIZE)
      const { cursor } = progress
      progress = { cursor, afterNumber: page.next_after_number }
      // The cursor stays under `bootstrap` until the last page. Only then does it become
      // `meta.cursor`, by which later syncs recognise a complete copy.
      const next: IndexMeta = page.done ? { ...emptyIndexMeta, cursor } : { ...emptyIndexMeta, bootstrap: progress }
      const records = recordsOf(page)
      // Stored in one transaction, so that an interrupted download can be continued.
      await this.#store.write({ ...records, meta: next })
      this.#applyUpserts(records)
      if (!page.done) continue
      this.#loadedCursor = cursor
      return next
    }
    return meta
  }

  async #catchUp(from: string): Promise<void> {
    let cursor = from
    let hasMore = true
    while (hasMore && !this.#isDisposed()) {
      const page = await this.#fetcher.changes(cursor, CHANGES_PAGE_SIZE)
      const records = recordsOf(page)
      const { issues, comments, projects } = page.deleted
      cursor = page.cursor
      // Records, deletions and cursor go into one write. If the next request fails, the following
      // sync continues after this page.
      await this.#store.write({
        ...records,
        deletedIssues: issues,
        deletedComments: comments,
        deletedProjects: projects,
        meta: { ...emptyIndexMeta, cursor },
      })
      this.#engine.deleteIssues(issues)
      for (const id of comments) this.#engine.deleteComment(id)
      for (const id of projects) this.#engine.deleteProject(id)
      this.#applyUpserts(records)
      // Set last. If updating the memory failed after the write, the two cursors would differ, and
      // the next sync would reload everything from the store.
      this.#loadedCursor = cursor
      hasMore = page.has_more
    }
  }

  #applyUpserts({ issues, comments, projects }: IndexRecords): void {
    for (const issue of issues) this.#engine.upsertIssue(issue)
    for (const comment of comments) this.#engine.upsertComment(comment)
    for (const project of projects) this.#engine.upsertProject(project)
    // Catches a workspace that grows past the limit after its manifest was accepted.
    if (this.#engine.textBytes > this.#options.maxTextBytes) throw new OverBudgetError()
  }

  async #reloadFromStore(): Promise<void> {
    const records = await this.#store.loadAll()
    // Cleared only once the records are there, so that searches have the old ones until then.
    // Without it, records that another worker deleted would stay in memory.
    this.#engine.clear()
    this.#applyUpserts(records)
  }

  async #empty(meta: IndexMeta): Promise<void> {
    // A failure here is passed on, so that no download starts on top of old records.
    await this.#store.reset(meta)
    this.#forgetLoaded()
  }

  #forgetLoaded(): void {
    this.#engine.clear()
    this.#loadedCursor = undefined
  }

  /**
   * Deletes all records. The memory is cleared first, so that the index doesn't answer searches with data that could
   * not be removed from storage.
   */
  async #discard(meta: IndexMeta): Promise<void> {
    this.#forgetLoaded()
    await this.#store.reset(meta).catch(() => {})
  }

  async #declineTooLarge(): Promise<void> {
    if (this.#isDisposed()) return
    await this.#discard({ ...emptyIndexMeta, tooLargeAt: this.#options.now() })
    this.#setState('too_large')
  }

  async #handleFailure(error: unknown): Promise<void> {
    if (this.#isDisposed()) return
    const { now, random, retryBaseMs, retryMaxMs } = this.#options
    this.#lastErrorAt = now()
    // Errors without a status, such as a timeout or no attached page, end in the retry below.
    const status = error instanceof IndexFetchError ? error.status : undefined
    if (status === 410) {
      // The server no longer has the changes since this cursor, so the index is rebuilt.
      await this.#discard(emptyIndexMeta)
      // Leaves `ready`, so that searches aren't answered from the emptied memory.
      this.#setState('loading')
      this.#syncAfter(0)
    } else if (status === 403 || status === 404) {
      await this.#discard(emptyIndexMeta)
      this.#setState('unavailable')
    } else {
      this.#failures++
      // With the defaults, the waits are 5,000, 10,000, 20,000 and so on. The seventh would be
      // 320,000 and is cut to 300,000.
      const delay = Math.min(retryBaseMs * 2 ** (this.#failures - 1), retryMaxMs)
      // The factor lies between 0.5 and 1.5, so the first retry comes after 2,500 to 7,500 ms and
      // clients don't all return at the same moment.
      this.#syncAfter(delay * (0.5 + random()))
    }
  }

  /** Whether the index can answer searches. If the server is unreachable, it still can for a few minutes. */
  isServing(): boolean {
    const [succeeded, failed] = [this.#lastSyncOkAt, this.#lastErrorAt]
    if (this.#state !== 'ready' || succeeded === undefined) return false
    if (failed === undefined || failed <= succeeded) return true
    // Example with the defaults: after a success at 0 and a failure at 300,000, searches are
    // answered until just before 600,000.
    return this.#options.now() - succeeded < this.#options.staleAfterMs
  }

  async searchIssues(params: IndexSearchParams): Promise<IndexSearchResult> {
    if (!this.isServing()) return null
    const hits = this.#engine.searchIssues(params)
    // The engine only finds and orders the hits. The full records are read from the store.
    const [issues, comments] = await Promise.all([
      this.#store.getIssues(hits.map(({ id }) => id)),
      this.#store.getComments(hits.flatMap(({ snippetCommentId }) => snippetCommentId ?? [])),
    ])
    const rows = hits.flatMap((hit) => {
      const record = issues.get(hit.id)
      // A record may have gone from the store since the engine loaded it. Its hit is left out, and
      // the others keep their order.
      return record ? [toSearchIssueResult(record, hit, params.q, comments.get(hit.snippetCommentId ?? ''))] : []
    })
    return { issues: rows }
  }

  async searchProjects(params: IndexSearchParams): Promise<IndexSearchResult> {
    if (!this.isServing()) return null
    const hits = this.#engine.searchProjects(params)
    const projects = await this.#store.getProjects(hits.map(({ id }) => id))
    const rows = hits.flatMap((hit) => {
      const record = projects.get(hit.id)
      return record ? [toSearchProjectResult(record, hit, params.q)] : []
    })
    return { projects: rows }
  }

  async dispose(destroy = false): Promise<void> {
    // Comes first, so that a running sync stops at its next check and an error caused by closing
    // the store is ignored.
    this.#setState('disposed')
    clearTimeout(this.#timer)
    clearInterval(this.#poll)
    this.#engine.clear()
    // Closing keeps the stored copy for the next start.
    await (destroy ? this.#store.destroy() : this.#store.close())
  }

  /**
   * Whether the index has been disposed. Checked again after each `await`, because that may have happened meanwhile.
   */
  #isDisposed(): boolean {
    return this.#state === 'disposed'
  }

  #setState(next: IndexState): void {
    // Steps that finish after disposal still call this, and must not revive the index.
    if (this.#state === next || this.#state === 'disposed') return
    this.#state = next
    this.#options.onChange()
  }
}
