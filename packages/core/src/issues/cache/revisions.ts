import type { QueryClient } from '@tanstack/react-query'
import { refresh } from '../../cache/entries.ts'
import type { Issue } from '../../types/issue.ts'
import { copiesIn, issueEntryIndex } from './entry-index.ts'
import { createIssueNotes } from './issue-notes.ts'
import { forgetSeenRevisions, isNewer, noteRevision } from './seen-revisions.ts'

/**
 * Copies of an issue arrive in any order: as responses to writes, as events and from fetches. The revision tells which
 * one is newer. Parts of an issue are also sent alone, with the issue's revision after the change. They never raise a
 * copy's own revision, so the highest revision of each part is stored here.
 */
export type AuxiliaryProjection = 'labels' | 'metadata' | 'properties' | 'reactions'

type Revision = number | undefined

const auxiliaryIssueRevisions = createIssueNotes<Map<AuxiliaryProjection, number>>()

/** Call it before everything is refetched: the server may have been restored from a backup, with lower revisions. */
export function forgetRevisions(cache: QueryClient): void {
  forgetSeenRevisions(cache)
  auxiliaryIssueRevisions.clear(cache)
}

export function recordAuxiliaryIssueRevision(
  cache: QueryClient,
  ws: string,
  id: string,
  revision: number,
  projection: AuxiliaryProjection,
): void {
  const ofIssue = auxiliaryIssueRevisions.get(cache, ws, id) ?? new Map<AuxiliaryProjection, number>()
  auxiliaryIssueRevisions.set(cache, ws, id, ofIssue)
  if (revision > (ofIssue.get(projection) ?? 0)) ofIssue.set(projection, revision)
}

export const isOlderThanRecordedAuxiliaryProjection = (
  cache: QueryClient,
  ws: string,
  id: string,
  revision: Revision,
  projection: AuxiliaryProjection,
): boolean => revision !== undefined && revision < (auxiliaryIssueRevisions.get(cache, ws, id)?.get(projection) ?? 0)

/** Refetches each entry with a copy for which the test fails. */
export function invalidateIssueOwnerProjectionsWhere(
  cache: QueryClient,
  ws: string,
  id: string,
  test: (copy: Issue) => boolean,
): void {
  for (const entry of issueEntryIndex(cache).holding(ws, id))
    if (copiesIn(entry, id).some(test)) refresh(cache, entry.query.queryKey, { exact: true })
}

/** Refetches all cached copies of the issue. */
export const invalidateIssueOwnerProjections = (cache: QueryClient, ws: string, id: string): void =>
  invalidateIssueOwnerProjectionsWhere(cache, ws, id, () => true)

export const invalidateStaleIssueOwnerProjections = (
  cache: QueryClient,
  ws: string,
  id: string,
  revision: number,
): void => invalidateIssueOwnerProjectionsWhere(cache, ws, id, (copy) => isNewer(revision, copy.revision))

/**
 * Marks older copies as stale after a change of one part, or of a related record such as a comment, has raised the
 * issue's revision.
 */
export function onIssueAuxiliaryRevision(
  cache: QueryClient,
  ws: string,
  id: string,
  revision: Revision,
  projection?: AuxiliaryProjection,
): void {
  if (revision === undefined) return
  noteRevision(cache, ws, id, revision)
  if (projection) recordAuxiliaryIssueRevision(cache, ws, id, revision, projection)
  invalidateStaleIssueOwnerProjections(cache, ws, id, revision)
}

/**
 * Refetches an issue if a complete copy has overwritten a newer part, such as its labels. Call it after the copy was
 * applied.
 */
export function reconcileIssueFullSnapshotRevision(cache: QueryClient, ws: string, id: string, full: Revision): void {
  const ofIssue = auxiliaryIssueRevisions.get(cache, ws, id)
  if (full === undefined || !ofIssue) return
  for (const [projection, revision] of ofIssue) if (revision <= full) ofIssue.delete(projection)
  if (ofIssue.size === 0) auxiliaryIssueRevisions.delete(cache, ws, id)
  else invalidateStaleIssueOwnerProjections(cache, ws, id, Math.max(...ofIssue.values()))
}

export function freshestCachedIssueRevision(cache: QueryClient, ws: string, id: string): Revision {
  const copies = issueEntryIndex(cache)
    .holding(ws, id)
    .flatMap((entry) => copiesIn(entry, id))
  return copies.reduce<Revision>((best, { revision }) => (isNewer(revision, best) ? revision : best), undefined)
}

/**
 * Refetches the issue and returns true if an event has no revision but a cached copy has one, because their order is
 * then unknown.
 */
export function refetchForUnversionedIssueEvent(
  cache: QueryClient,
  ws: string,
  id: string,
  revision: Revision,
): boolean {
  if (revision !== undefined || freshestCachedIssueRevision(cache, ws, id) === undefined) return false
  invalidateIssueOwnerProjections(cache, ws, id)
  return true
}
