import type { QueryClient } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'
import { normalizeStatusPatch } from '../status-category.ts'

/** Lays a running write over what the server says of an issue. The very same when that changes nothing. */
export type Overlay = <T extends Partial<Issue>>(said: T) => T

interface PendingWrite {
  overlay: Overlay
  /** It has kept something out of the cache that the server said meanwhile. */
  hidesAnswer: boolean
}

const writes = new WeakMap<QueryClient, Map<string, Set<PendingWrite>>>()

/** Keeps these values, where the server says anything about their fields. */
export function overlayOf(rawPatch: Partial<Issue>): Overlay {
  const patch = Object.entries(normalizeStatusPatch(rawPatch))
  return (said) => {
    const hidden = patch.filter(([field, value]) => field in said && !Object.is(said[field as keyof Issue], value))
    return hidden.length === 0 ? said : { ...said, ...Object.fromEntries(hidden) }
  }
}

/**
 * Keeps a running write on top of what the server says of the issue meanwhile, such as the answer to an earlier write of the same
 * field. Answers the end of it, which tells whether something has been hidden and must be read again.
 */
export function addPendingWrite(client: QueryClient, ws: string, id: string, overlay: Overlay): () => boolean {
  const all = writes.get(client) ?? new Map<string, Set<PendingWrite>>()
  writes.set(client, all)
  const name = `${ws} ${id}`
  const ofIssue = all.get(name) ?? new Set()
  all.set(name, ofIssue)
  const write: PendingWrite = { overlay, hidesAnswer: false }
  ofIssue.add(write)
  return () => {
    ofIssue.delete(write)
    if (ofIssue.size === 0 && all.get(name) === ofIssue) all.delete(name)
    return write.hidesAnswer
  }
}

/** What the server says, with the running writes laid over it. The very same when there are none. */
export function underPendingWrites<T extends Partial<Issue>>(client: QueryClient, ws: string, id: string, said: T): T {
  let shown = said
  for (const write of writes.get(client)?.get(`${ws} ${id}`) ?? []) {
    const next = write.overlay(shown)
    write.hidesAnswer ||= next !== shown
    shown = next
  }
  return shown
}
