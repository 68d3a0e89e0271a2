import type { QueryClient, QueryKey } from '@tanstack/react-query'
import type { BurstTimes } from './burst.ts'

/** What the synchronisation of one connection gives its families. */
export interface Sync {
  cache: QueryClient
  userId: () => string | undefined
  /** Tells the person something. */
  notify: (text: string) => void
  /** Does work once for all calls under one name within its times, and not at all when the connection ends before. */
  later: (about: string, times: BurstTimes, work: () => void) => void
}

/** Where an event comes from. */
export interface EventOrigin {
  /** The workspace it belongs to; null when the window has none, or has left that one. */
  ws: string | null
  type: string
  actorId?: string
}

/** Payloads come from outside: a handler takes every field as possibly missing, and skips an event without the id it needs. */
export type Handler = (payload: never, origin: EventOrigin) => void | Promise<void>

/**
 * What to do with each event type. "label:*" stands for every type that begins so, and comes after the handler of the full type.
 */
export type Handlers = Record<string, Handler>

export interface AttachedFamily {
  /** Done as soon as the event is there: what people wait for, and what must not wait in a hidden window. */
  atOnce?: Handlers
  /** Done in order with all that came in the same burst, and what they refresh is refreshed once. */
  inBurst?: Handlers
}

/** One family of events, and the records that it keeps current. */
export interface RealtimeFamily {
  /** What may have changed while there was no connection. */
  inWorkspace?: (ws: string) => QueryKey[]
  /** The same for entries that are cached without a workspace. */
  everywhere?: QueryKey[]
  attach?: (sync: Sync) => AttachedFamily
}
