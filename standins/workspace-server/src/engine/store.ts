import { randomUUID } from 'node:crypto'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import { type Database, openDatabase } from './database.ts'
import { schema, schemaVersion } from './schema.ts'

/** An event for connected clients: of a workspace, of certain users, or both. */
export interface Announcement {
  type: string
  payload: Record<string, unknown>
  actor?: ActorRef
  /** Sent to everybody who is connected to this workspace. */
  workspaceId?: string
  /** Sent to these users, whichever workspace they are connected to. */
  userIds?: string[]
  /** Limits the recipients to users who can see this project; null means issues without a project. Undefined means no limit. */
  projectId?: string | null
  /** Also excludes users who can see this project. For all others, an issue that was moved there has disappeared. */
  hiddenInProjectId?: string | null
}

interface Circumstances {
  now: () => string
  newId: () => string
}

export interface Store {
  /** The URL of this server, set when it has started. Some records contain absolute URLs. */
  baseUrl: string
  /** Whether the server offers to sign in with DingTalk. Only tests enable this. */
  offersDingTalk: boolean
  /** Whether the theme store is available. Tests disable it. */
  offersThemes: boolean
  /** Whether documents are available. Tests disable them. */
  offersDocs: boolean
  /** Versions that replace those of the offered themes, by theme id. Tests use this to simulate updates. */
  raisedThemes: Map<string, string>
  db: Database
  /** Returns the current time as an ISO string. It always has milliseconds, because clients compare some times as strings. */
  now(): string
  newId(): string
  /** Runs the callback with another clock or other ids, to create data that looks old. */
  during<T>(circumstances: Partial<Circumstances>, work: () => T): T
  /** Runs a transaction. Its events are sent after the outermost transaction has been committed, in commit order. */
  commit<T>(work: () => T): T
  announce(announcement: Announcement): void
  onAnnounced(listener: (announcements: readonly Announcement[]) => void): () => void
  /** Increases with every commit that sends an event in the workspace. A cached result is outdated when this has changed. */
  changesOf(workspaceId: string): number
  close(): void
}

export interface StoreOptions {
  /** The path of the database file, or ":memory:". */
  file: string
  clock?: () => Date
  newId?: () => string
}

/** The database file has the schema of another version. */
export class OtherLayout extends Error {}

export function openStore({ file, clock = () => new Date(), newId = randomUUID }: StoreOptions): Store {
  const db = openDatabase(file)
  const stored = db.get<{ user_version: number }>('PRAGMA user_version')?.user_version ?? 0
  if (stored === 0) db.exec(`BEGIN; ${schema} PRAGMA user_version = ${schemaVersion}; COMMIT`)
  else if (stored !== schemaVersion) {
    db.close()
    throw new OtherLayout(`The data in ${file} was written by another version of this server.`)
  }

  const listeners = new Set<(announcements: readonly Announcement[]) => void>()
  const changes = new Map<string, number>()
  let waiting: Announcement[] = []
  let depth = 0
  let leaving = false
  let current: Circumstances = { now: () => clock().toISOString(), newId }

  function publish() {
    // Listeners can write data themselves. Those events are sent after the current ones.
    if (leaving) return
    leaving = true
    try {
      while (waiting.length > 0) {
        const batch = waiting
        waiting = []
        for (const { workspaceId } of batch)
          if (workspaceId) changes.set(workspaceId, (changes.get(workspaceId) ?? 0) + 1)
        for (const listener of listeners) listener(batch)
      }
    } finally {
      leaving = false
    }
  }

  return {
    baseUrl: '',
    offersDingTalk: false,
    offersThemes: true,
    offersDocs: true,
    raisedThemes: new Map(),
    db,
    now: () => current.now(),
    newId: () => current.newId(),
    during(circumstances, work) {
      const usual = current
      current = { ...usual, ...circumstances }
      try {
        return work()
      } finally {
        current = usual
      }
    },
    commit(work) {
      const before = waiting.length
      let result
      depth += 1
      try {
        result = db.transaction(work)
      } catch (error) {
        waiting.length = before
        throw error
      } finally {
        depth -= 1
      }
      if (depth === 0) publish()
      return result
    },
    announce(announcement) {
      if (depth === 0) throw new Error(`${announcement.type} was announced outside of a commit`)
      waiting.push(announcement)
    },
    onAnnounced(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    changesOf: (workspaceId) => changes.get(workspaceId) ?? 0,
    close: () => db.close(),
  }
}
