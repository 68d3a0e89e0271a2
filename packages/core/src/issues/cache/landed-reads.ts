import type { Query, QueryClient } from '@tanstack/react-query'
import { inRefreshBatch, refresh, writeEntry } from '../../cache/entries.ts'
import type { IssueEntry } from './issue-entry-index.ts'
import { underPendingWrites } from './pending-writes.ts'
import { isDeleted, isNewer, isOutdated, noteRevision, seenRevision } from './seen-revisions.ts'

/** For which revision of an issue an entry has been read once more, so that a server that stays behind isn't asked for ever. */
const askedFor = new WeakMap<Query, Map<string, number>>()

/**
 * A read can be overtaken by an event, or by a change of this page that is still on its way: then it must not take back what the page
 * already shows. Such an entry keeps its newer copies and is read once more.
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
  // After the read has come to its end. One that began since then is new enough.
  queueMicrotask(() => {
    if (query.state.fetchStatus === 'idle')
      inRefreshBatch(client, () => refresh(client, query.queryKey, { exact: true }))
  })
}
