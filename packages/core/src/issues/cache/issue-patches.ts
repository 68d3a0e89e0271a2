import type { QueryClient } from '@tanstack/react-query'
import { writeEntry } from '../../cache/entries.ts'
import type { Issue } from '../../types/issue.ts'
import { issueEntryIndex } from './entry-index.ts'
import type { IssueEntry } from './issue-entry-index.ts'
import { isOlderThanRecordedAuxiliaryProjection, onIssueAuxiliaryRevision } from './revisions.ts'

/** Changes the copies of an issue in one entry. Returns whether anything changed. */
export function changeCopies(
  cache: QueryClient,
  { query, shape }: IssueEntry,
  id: string,
  change: (copy: Issue) => Issue,
): boolean {
  const held: unknown = query.state.data
  const next = shape.change(held, id, change)
  if (next !== held) writeEntry(cache, query.queryKey, next)
  return next !== held
}

/**
 * Applies a patch to an issue. Returns the same issue if it already has all these values, so that components don't
 * rerender.
 */
export const withFields = (issue: Issue, patch: Partial<Issue>): Issue =>
  Object.entries(patch).every(([field, value]) => Object.is(issue[field as keyof Issue], value))
    ? issue
    : { ...issue, ...patch }

/**
 * Merges a patch unless the copy is at least as new. The copy keeps its revision, because only a complete copy may
 * raise it.
 */
export const mergeIssuePatch = (issue: Issue, patch: Partial<Issue>, orderRevision?: number): Issue =>
  orderRevision !== undefined && issue.revision !== undefined && issue.revision >= orderRevision
    ? issue
    : withFields(issue, patch)

/** Writes a part of an issue (labels, metadata or properties) to every copy that is older than `orderRevision`. */
export function patchIssueSnapshot(
  cache: QueryClient,
  ws: string,
  id: string,
  patch: Partial<Issue>,
  orderRevision?: number,
): void {
  for (const entry of issueEntryIndex(cache).holding(ws, id))
    changeCopies(cache, entry, id, (copy) => mergeIssuePatch(copy, patch, orderRevision))
}

/** Replaces all custom properties. Omit the revision for an optimistic change and its rollback. */
export function patchIssueProperties(
  cache: QueryClient,
  ws: string,
  id: string,
  properties: NonNullable<Issue['properties']>,
  revision?: number,
): void {
  if (isOlderThanRecordedAuxiliaryProjection(cache, ws, id, revision, 'properties')) return
  patchIssueSnapshot(cache, ws, id, { properties }, revision)
  onIssueAuxiliaryRevision(cache, ws, id, revision, 'properties')
}
