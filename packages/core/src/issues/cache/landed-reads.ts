import type { Query, QueryClient } from '@tanstack/react-query'
import { inRefreshBatch, refresh, writeEntry } from '../../cache/entries.ts'
import type { IssueEntry } from './issue-entry-index.ts'
import { underPendingWrites } from './pending-writes.ts'
import { isDeleted, isNewer, isOutdated, noteRevision, seenRevision } from './seen-revisions.ts'

/**
 * The revision for which an entry was last refetched. Prevents endless requests to a server that keeps returning older
 * data.
 */
const askedFor = new WeakMap<Query, Map<string, number>>()

/**
 * A response can be older than an event, or than an optimistic change whose request is still running. It must not
 * revert them: the entry keeps its newer copies and is refetched once.
 */
export function settleLandedRead(client: QueryClient, { query, shape, ws }: IssueEntry, previous: unknown): void {
  const landed: unknown = query.state.data
  let settled = landed
  let mustAskAgain = false
  for (const copy of shape.copies(landed)) {
    const { id, revision } = copy
    let newest = copy
    if (isOutdated(client, ws, copy)) {
      const known = seenRevision(client, ws, id)!
      const asked = askedFor.get(query) ?? new Map<string, number>()
      askedFor.set(query, asked)
      mustAskAgain ||= asked.get(id) !== known
      asked.set(id, known)
      const held = shape.copies(previous).find((other) => other.id === id)
      if (held && isNewer(held.revision, revision)) newest = held
    }
    if (isDeleted(client, ws, id)) {
      settled = shape.without(settled, id)
      continue
    }
    noteRevision(client, ws, id, revision)
    const shown = underPendingWrites(client, ws, id, newest)
    if (shown !== copy) settled = shape.change(settled, id, () => shown)
  }
  if (settled !== landed) writeEntry(client, query.queryKey, settled)
  if (!mustAskAgain) return
  // Runs after the fetch has settled. If another fetch has started since, its response is new enough.
  queueMicrotask(() => {
    if (query.state.fetchStatus === 'idle')
      inRefreshBatch(client, () => refresh(client, query.queryKey, { exact: true }))
  })
}
