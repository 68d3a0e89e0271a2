import type { QueryClient } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'
import { normalizeStatusPatch } from '../status-category.ts'

interface PendingWrite {
  patch: Partial<Issue>
  /** It has kept something out of the cache that the server said meanwhile. */
  hidesAnswer: boolean
}

const writes = new WeakMap<QueryClient, Map<string, Set<PendingWrite>>>()

/**
 * Keeps the values of a running write on top of what the server says of the issue meanwhile, such as the answer to an earlier write
 * of the same field. Answers the end of it, which tells whether something has been hidden and must be read again.
 */
export function addPendingWrite(client: QueryClient, ws: string, id: string, patch: Partial<Issue>): () => boolean {
  const all = writes.get(client) ?? new Map<string, Set<PendingWrite>>()
  writes.set(client, all)
  const name = `${ws} ${id}`
  const ofIssue = all.get(name) ?? new Set()
  all.set(name, ofIssue)
  const write: PendingWrite = { patch: normalizeStatusPatch(patch), hidesAnswer: false }
  ofIssue.add(write)
  return () => {
    ofIssue.delete(write)
    if (ofIssue.size === 0 && all.get(name) === ofIssue) all.delete(name)
    return write.hidesAnswer
  }
}

/** What the server says, with the running writes laid over the fields that it carries. The very same when there are none. */
export function underPendingWrites<T extends Partial<Issue>>(client: QueryClient, ws: string, id: string, said: T): T {
  let shown = said
  for (const write of writes.get(client)?.get(`${ws} ${id}`) ?? []) {
    const hidden = Object.entries(write.patch).filter(
      ([field, value]) => field in said && !Object.is(said[field as keyof Issue], value),
    )
    if (hidden.length === 0) continue
    write.hidesAnswer = true
    shown = { ...shown, ...Object.fromEntries(hidden) }
  }
  return shown
}
