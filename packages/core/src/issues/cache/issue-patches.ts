import type { QueryClient } from '@tanstack/react-query'
import { writeEntry } from '../../cache/entries.ts'
import type { Issue } from '../../types/issue.ts'
import { issueEntryIndex } from './entry-index.ts'
import type { IssueEntry } from './issue-entry-index.ts'
import { isOlderThanRecordedAuxiliaryProjection, onIssueAuxiliaryRevision } from './revisions.ts'

/** Changes the copies of an issue in one entry. Answers whether that changed anything. */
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

/** The very same issue when it has all these values already, so that nothing that shows it draws again. */
export const withFields = (issue: Issue, patch: Partial<Issue>): Issue =>
  Object.entries(patch).every(([field, value]) => Object.is(issue[field as keyof Issue], value))
    ? issue
    : { ...issue, ...patch }

/** A copy that is as new as the patch has it already. The copy keeps its revision: that belongs to whole copies. */
export const mergeIssuePatch = (issue: Issue, patch: Partial<Issue>, orderRevision?: number): Issue =>
  orderRevision !== undefined && issue.revision !== undefined && issue.revision >= orderRevision
    ? issue
    : withFields(issue, patch)

/** Lays a part of an issue (its labels, metadata or properties) over every copy that is older than `orderRevision`. */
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

/** Replaces all custom properties. Without a revision for a change of this page, and for taking it back. */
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
