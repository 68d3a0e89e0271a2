import { randomUUID } from 'node:crypto'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import { type Database, openDatabase } from './database.ts'
import { schema, schemaVersion } from './schema.ts'

/** What has happened, on its way to the connected pages: to a workspace, to some people, or to both. */
export interface Announcement {
  type: string
  payload: Record<string, unknown>
  actor?: ActorRef
  /** Everyone connected to this workspace hears it. */
  workspaceId?: string
  /** These people hear it, in whatever workspace they are. */
  userIds?: string[]
  /** Only who may see this project hears it; null stands for work outside projects. Absent: not tied to a project. */
  projectId?: string | null
  /** And of those only who may not see this one: to them, what moved there is gone. */
  hiddenInProjectId?: string | null
}

interface Circumstances {
  now: () => string
  newId: () => string
}

export interface Store {
  /** Where this server is reached, once it is. Some records hold whole addresses. */
  baseUrl: string
  /** Whether the configuration announces signing in with DingTalk. Only tests turn it on. */
  offersDingTalk: boolean
  /** Whether there is a theme store. Tests turn it off. */
  offersThemes: boolean
  /** Whether there are documents. Tests turn them off. */
  offersDocs: boolean
  /** Newer versions of offered themes, by their ids. Tests raise them. */
  raisedThemes: Map<string, string>
  /** How long the signed address of a file can be read, in milliseconds. Tests shorten it. */
  fileAddressLifetime: number
  db: Database
  /** The moment as text, always with three decimals, because clients compare some times as text. */
  now(): string
  newId(): string
  /** Does the work at another time, or with other ids: for a past that has to look like one. */
  during<T>(circumstances: Partial<Circumstances>, work: () => T): T
  /** One transaction. What was announced inside leaves once the outermost one is on disk, in the order of the commits. */
  commit<T>(work: () => T): T
  announce(announcement: Announcement): void
  onAnnounced(listener: (announcements: readonly Announcement[]) => void): () => void
  /** Rises with every commit that announced something in the workspace: an answer kept for longer than this number is stale. */
  changesOf(workspaceId: string): number
  close(): void
}

export interface StoreOptions {
  /** A path, or ":memory:". */
  file: string
  clock?: () => Date
  newId?: () => string
}

/** The file was written by a server that kept its data differently. */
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
    // A listener may write something itself; that leaves after this batch has reached everyone.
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
    fileAddressLifetime: 60 * 60 * 1000,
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
