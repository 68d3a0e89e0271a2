import type { QueryClient, QueryKey } from '@tanstack/react-query'
import type { Lookup } from '../lib/use-t.ts'
import type { BurstTimes } from './burst.ts'

/** Returns the text of a message in the person's language. `t` looks up translations in the namespace "layout". */
export type NoticeText = (t: Lookup) => string

/** Context for the event families of one connection. */
export interface Sync {
  cache: QueryClient
  userId: () => string | undefined
  /** Shows a message to the person, with an optional second line. */
  notify: (notice: NoticeText, description?: string) => void
  /** Debounces work under a name. It is cancelled when the connection ends. */
  later: (about: string, times: BurstTimes, work: () => void) => void
}

/** The context of an event. */
export interface EventOrigin {
  /** The event's workspace. Null if the window has none or has switched to another one. */
  ws: string | null
  type: string
  actorId?: string
}

/**
 * Payloads aren't validated. Handlers must treat every field as optional, and ignore events without the required id.
 */
export type Handler = (payload: never, origin: EventOrigin) => void | Promise<void>

/**
 * Handlers by event type. "label:*" matches all types with this prefix, and runs after the handler of the exact type.
 */
export type Handlers = Record<string, Handler>

export interface AttachedFamily {
  /** Runs immediately: for changes that people wait for, and for those that must also happen in a hidden window. */
  atOnce?: Handlers
  /** Runs together with all other events of a burst, in order. Their refetches are merged. */
  inBurst?: Handlers
}

/** A group of event types, and the cached records that they update. */
export interface RealtimeFamily {
  /** Queries to refetch after a lost connection, because they may have missed events. */
  inWorkspace?: (ws: string) => QueryKey[]
  /** Queries outside any workspace that must be refetched after a lost connection. */
  everywhere?: QueryKey[]
  attach?: (sync: Sync) => AttachedFamily
}
