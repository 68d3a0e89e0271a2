/*
 * Keeps a search index in IndexedDB, in one store per kind of record and one for the progress of
 * the index. Operations share one connection, which the first of them opens and which is opened
 * again after it was closed. A batch of changes and the progress passed with it are committed
 * together, so an interrupted write leaves neither. After `destroy`, the object can't be used
 * again, while `close` only lets go of the connection.
 */
import { deleteDatabase } from './index-databases.ts'
import type { IndexedComment, IndexedIssue, IndexedProject, IndexRecords } from './search-records.ts'

/**
 * With a higher number, the upgrade handler below would also run for existing databases, where
 * creating a store that exists throws. It must then check which stores are there.
 */
const DB_VERSION = 1
const META_KEY = 'state'
const RECORD_STORES = ['issues', 'comments', 'projects'] as const
const ALL_STORES = ['meta', ...RECORD_STORES] as const
type RecordStore = (typeof RECORD_STORES)[number]

/** The progress of the initial download. */
export interface BootstrapProgress {
  /** The cursor for changes that were made during the download. */
  cursor: string
  afterNumber: number
}

/**
 * At most one of the last three fields is set: the index is complete, being built or too large. Without any of them it
 * is empty.
 */
export interface IndexMeta {
  schemaVersion: number
  cursor?: string
  bootstrap?: BootstrapProgress
  /** When the workspace was found to exceed the size limit. */
  tooLargeAt?: number
}

export const emptyIndexMeta: IndexMeta = { schemaVersion: 1 }

interface IndexBatch extends Partial<IndexRecords> {
  deletedIssues?: readonly string[]
  deletedComments?: readonly string[]
  deletedProjects?: readonly string[]
  meta?: IndexMeta
}

const answerOf = <Value>(request: IDBRequest<Value>): Promise<Value> =>
  new Promise((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result))
    request.addEventListener('error', () => reject(request.error ?? new Error('IndexedDB request failed')))
  })

/**
 * A request succeeds before its transaction is committed, so only the "complete" event shows that
 * the data is stored. A transaction can also abort without a failed request, for example when the
 * storage is full.
 */
const endOf = (transaction: IDBTransaction): Promise<void> =>
  new Promise((resolve, reject) => {
    const fail = () => reject(transaction.error ?? new Error('IndexedDB transaction aborted'))
    transaction.addEventListener('complete', () => resolve())
    transaction.addEventListener('error', fail)
    transaction.addEventListener('abort', fail)
  })

/** The stored index of one workspace. Every operation is a single transaction, so records and progress always match. */
export class IdbIndexStore {
  readonly #name: string
  #connection: Promise<IDBDatabase> | undefined
  #isDestroyed = false

  constructor(name: string) {
    this.#name = name
  }

  open(): Promise<IDBDatabase> {
    if (this.#isDestroyed) return Promise.reject(new Error('search index store was destroyed'))
    if (this.#connection) return this.#connection
    const opening = openDatabase(this.#name, () => this.#forget(opening))
    this.#connection = opening
    // A failed attempt isn't kept, so the next operation tries again. The callers still receive
    // the error from the promise itself.
    opening.catch(() => this.#forget(opening))
    return opening
  }

  /** Drops a closed connection, so that the next operation opens the database again. */
  #forget(connection: Promise<IDBDatabase>): void {
    // A late event of an old connection must not drop a newer one.
    if (this.#connection === connection) this.#connection = undefined
  }

  async readMeta(): Promise<IndexMeta | undefined> {
    const database = await this.open()
    const store = database.transaction('meta').objectStore('meta')
    return answerOf<IndexMeta | undefined>(store.get(META_KEY))
  }

  async loadAll(): Promise<IndexRecords> {
    const database = await this.open()
    const transaction = database.transaction(RECORD_STORES)
    const all = <Row>(store: RecordStore) => answerOf<Row[]>(transaction.objectStore(store).getAll())
    // All requests are made before anything is awaited. A transaction without pending requests
    // ends by itself.
    const [issues, comments, projects] = await Promise.all([
      all<IndexedIssue>('issues'),
      all<IndexedComment>('comments'),
      all<IndexedProject>('projects'),
    ])
    return { issues, comments, projects }
  }

  /** Records, deletions and the new state are stored in one transaction. */
  async write(batch: IndexBatch): Promise<void> {
    const database = await this.open()
    const transaction = database.transaction(ALL_STORES, 'readwrite')
    const ended = endOf(transaction)
    // Requests run in the order in which they are made. A record that is both stored and deleted
    // in one batch is gone afterwards, and so are new comments of a deleted issue.
    for (const name of RECORD_STORES) for (const record of batch[name] ?? []) transaction.objectStore(name).put(record)
    for (const id of batch.deletedComments ?? []) transaction.objectStore('comments').delete(id)
    for (const id of batch.deletedProjects ?? []) transaction.objectStore('projects').delete(id)
    for (const id of batch.deletedIssues ?? []) {
      transaction.objectStore('issues').delete(id)
      deleteCommentsOf(transaction.objectStore('comments'), id)
    }
    if (batch.meta) transaction.objectStore('meta').put(batch.meta, META_KEY)
    await ended
  }

  /** Deletes all records. */
  async reset(meta: IndexMeta): Promise<void> {
    const database = await this.open()
    const transaction = database.transaction(ALL_STORES, 'readwrite')
    const ended = endOf(transaction)
    for (const name of RECORD_STORES) transaction.objectStore(name).clear()
    transaction.objectStore('meta').put(meta, META_KEY)
    await ended
  }

  getIssues = (ids: readonly string[]): Promise<Map<string, IndexedIssue>> => this.#getMany('issues', ids)
  getComments = (ids: readonly string[]): Promise<Map<string, IndexedComment>> => this.#getMany('comments', ids)
  getProjects = (ids: readonly string[]): Promise<Map<string, IndexedProject>> => this.#getMany('projects', ids)

  async #getMany<Row extends { id: string }>(name: RecordStore, ids: readonly string[]): Promise<Map<string, Row>> {
    if (ids.length === 0) return new Map()
    const database = await this.open()
    const store = database.transaction(name).objectStore(name)
    const rows = await Promise.all(ids.map((id) => answerOf<Row | undefined>(store.get(id))))
    // An id without a record has no entry in the map.
    return new Map(rows.flatMap((row) => (row ? [[row.id, row]] : [])))
  }

  /** Deletes the database. All later operations fail. */
  async destroy(): Promise<void> {
    // Set before the first wait, so that no later operation can open the database again while it
    // is being deleted.
    this.#isDestroyed = true
    const connection = this.#connection
    this.#connection = undefined
    // An opening that is still running must end first, because its connection would hold up the
    // deletion.
    const database = await connection?.catch(() => undefined)
    database?.close()
    await deleteDatabase(this.#name)
  }

  /** Closes the database and keeps its data. */
  async close(): Promise<void> {
    const connection = this.#connection
    this.#connection = undefined
    const database = await connection?.catch(() => undefined)
    database?.close()
  }
}

const openDatabase = (name: string, onClosed: () => void): Promise<IDBDatabase> =>
  new Promise((resolve, reject) => {
    const request = indexedDB.open(name, DB_VERSION)
    request.addEventListener('upgradeneeded', () => {
      const database = request.result
      database.createObjectStore('meta')
      for (const store of RECORD_STORES) database.createObjectStore(store, { keyPath: 'id' })
      // `deleteCommentsOf` finds the comments of an issue by this index. During an upgrade, it can
      // only be created through the request's own transaction.
      request.transaction?.objectStore('comments').createIndex('issue_id', 'issue_id', { unique: false })
    })
    // A blocked request isn't cancelled and may still succeed after the promise was rejected.
    // Nobody would then hold the connection, so it is closed at once.
    let isGivenUp = false
    request.addEventListener('success', () => {
      const database = request.result
      if (isGivenUp) {
        database.close()
        return
      }
      // Another page wants to delete the database, which only works once all connections are closed.
      database.addEventListener('versionchange', () => {
        database.close()
        // `close()` doesn't fire the "close" event, which is for connections that the browser
        // ends.
        onClosed()
      })
      database.addEventListener('close', onClosed)
      resolve(database)
    })
    request.addEventListener('error', () => reject(request.error ?? new Error('IndexedDB could not be opened')))
    request.addEventListener('blocked', () => {
      isGivenUp = true
      reject(new Error('IndexedDB open blocked'))
    })
  })

function deleteCommentsOf(comments: IDBObjectStore, issueId: string): void {
  const request = comments.index('issue_id').openKeyCursor(IDBKeyRange.only(issueId))
  // The event fires again after each `continue()`, and finally without a cursor. Each step makes
  // new requests, which keep the caller's transaction open until the last comment is deleted.
  request.addEventListener('success', () => {
    const cursor = request.result
    if (!cursor) return
    comments.delete(cursor.primaryKey)
    cursor.continue()
  })
}
