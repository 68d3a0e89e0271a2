import type { QueryClient } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'
import { normalizeStatusPatch } from '../status-category.ts'
import { createIssueNotes } from './issue-notes.ts'

/** Applies a running write to data from the server. Returns the same object if nothing changes. */
export type Overlay = <T extends Partial<Issue>>(said: T) => T

interface PendingWrite {
  overlay: Overlay
  /** Whether the write has hidden newer data from the server, which must then be refetched. */
  hidesAnswer: boolean
}

const writes = createIssueNotes<Set<PendingWrite>>()

/** Overrides the fields of the patch in data from the server. Fields that the data lacks aren't added. */
export function overlayOf(rawPatch: Partial<Issue>): Overlay {
  const patch = Object.entries(normalizeStatusPatch(rawPatch))
  return (said) => {
    const hidden = patch.filter(([field, value]) => field in said && !Object.is(said[field as keyof Issue], value))
    return hidden.length === 0 ? said : { ...said, ...Object.fromEntries(hidden) }
  }
}

/**
 * Keeps the values of a running write when the server sends older data for the issue, such as the response to a
 * previous write of the same field. Returns a function that ends this, and tells whether data was hidden and must be
 * refetched.
 */
export function addPendingWrite(client: QueryClient, ws: string, id: string, overlay: Overlay): () => boolean {
  const ofIssue = writes.get(client, ws, id) ?? new Set()
  writes.set(client, ws, id, ofIssue)
  const write: PendingWrite = { overlay, hidesAnswer: false }
  ofIssue.add(write)
  return () => {
    ofIssue.delete(write)
    if (ofIssue.size === 0 && writes.get(client, ws, id) === ofIssue) writes.delete(client, ws, id)
    return write.hidesAnswer
  }
}

/** Data from the server with all running writes applied. Returns the same object if there are none. */
export function underPendingWrites<T extends Partial<Issue>>(client: QueryClient, ws: string, id: string, said: T): T {
  let shown = said
  for (const write of writes.get(client, ws, id) ?? []) {
    const next = write.overlay(shown)
    write.hidesAnswer ||= next !== shown
    shown = next
  }
  return shown
}
