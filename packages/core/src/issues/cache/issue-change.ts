import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { refresh } from '../../cache/entries.ts'
import { patchInboxIssueProjection, type InboxIssuePatch } from '../../inbox/cache/issue-projection.ts'
import { inboxKeys } from '../../inbox/keys.ts'
import type { Issue } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'
import { issueStatusCategory, normalizeStatusPatch } from '../status-category.ts'
import {
  decrementBucketTotal,
  findIssueLocation,
  moveBucketTotal,
  patchIssueInBuckets,
  removeIssueFromBuckets,
  type BucketedIssueList,
} from './buckets.ts'
import { copiesIn, issueEntryIndex } from './entry-index.ts'
import type { IssueEntry } from './issue-entry-index.ts'
import { changeCopies, withFields } from './issue-patches.ts'
import {
  flatWindowNeedsReconcile,
  issueChangedDims,
  issueMatchesListFilter,
  listContractFromKey,
  listFilterDependsOn,
  patchChangesAnyIssueField,
  patchChangesIssueActivity,
  patchFieldChanged,
  patchNeedsInvalidation,
  type ChangedDims,
} from './list-membership.ts'
import { overwrite, restoreOverwritten, type Overwritten } from '../../cache/overwritten.ts'
import { underPendingWrites } from './pending-writes.ts'

/** Fields that it carries are written, also as null; all others stay. */
export type IssuePatch = Partial<Issue>

/** What one change overwrote, and what only the server can make exact. */
export interface IssueChangeResult {
  patch: IssuePatch
  overwritten: Overwritten[]
  /** The issue's own entry from before the change. */
  prevDetail?: Issue
  /** The issue as it was known before. */
  prevIssue?: Issue
  /** To be refreshed once the write is settled, with `invalidateStaleListKeys`. */
  staleKeys: QueryKey[]
}

export interface IssueChangeOptions {
  changed: ChangedDims
  /** The freshest copy from before the change. */
  baseIssue?: Issue
  /** For what the server says. A cached copy that fails this is newer than the change, and is left alone. */
  acceptCurrent?: (copy: Issue) => boolean
}

const INBOX_FIELDS = ['status', 'priority', 'project_id', 'assignee_type', 'assignee_id', 'due_date'] as const

/** Lays one change of an issue over every cached copy, and finds out which lists it enters or leaves. */
export function applyIssueChange(
  cache: QueryClient,
  ws: string,
  id: string,
  rawPatch: IssuePatch,
  { changed, baseIssue, acceptCurrent }: IssueChangeOptions,
): IssueChangeResult {
  const normalized = normalizeStatusPatch(rawPatch)
  const patch = acceptCurrent ? underPendingWrites(cache, ws, id, normalized) : normalized
  const accepts = acceptCurrent ?? (() => true)
  const result: IssueChangeResult = {
    patch,
    overwritten: [],
    prevDetail: cache.getQueryData<Issue>(issueKeys.detail(ws, id)),
    prevIssue: baseIssue,
    staleKeys: [],
  }
  const index = issueEntryIndex(cache)

  const write = ({ query }: IssueEntry, next: unknown) => overwrite(cache, query.queryKey, next, result.overwritten)
  const markStale = ({ query }: IssueEntry) => result.staleKeys.push(query.queryKey)

  for (const entry of index.ofKind(ws, 'buckets')) {
    const list = entry.query.state.data as BucketedIssueList | undefined
    if (!list?.byStatus) continue
    const held = findIssueLocation(list, id)?.issue
    if (held && !accepts(held)) continue
    if (held) result.prevIssue ??= held
    const change = { id, patch, changed, held, baseIssue }
    const { next, isStale } = changeList(list, entry.query.queryKey, change)
    if (isStale) markStale(entry)
    write(entry, next)
  }

  const holding = index.holding(ws, id)
  const patchCopies = (entry: IssueEntry): Issue | undefined => {
    const accepted = copiesIn(entry, id).find(accepts)
    if (!accepted) return undefined
    result.prevIssue ??= accepted
    const { query, shape } = entry
    write(
      entry,
      shape.change(query.state.data, id, (copy) => (accepts(copy) ? withFields(copy, patch) : copy)),
    )
    return accepted
  }
  const flatHolding = new Set(holding.filter(({ shape }) => shape.kind === 'flat'))
  for (const entry of index.ofKind(ws, 'flat')) {
    const accepted = flatHolding.has(entry) ? patchCopies(entry) : undefined
    const changedHere = accepted ? either(changed, issueChangedDims(patch, accepted)) : changed
    if (flatWindowNeedsReconcile(entry.query.queryKey, patch, accepted ?? baseIssue, changedHere)) markStale(entry)
  }
  for (const kind of ['rows', 'sidebar', 'detail', 'gantt'] as const)
    for (const entry of holding) if (entry.shape.kind === kind) patchCopies(entry)
  for (const entry of holding) {
    if (entry.shape.kind !== 'children') continue
    const leaves = patch.parent_issue_id !== undefined && patch.parent_issue_id !== entry.query.queryKey.at(-1)
    if (!leaves) {
      const accepted = patchCopies(entry)
      if (accepted && patchFieldChanged(patch, accepted, 'position')) markStale(entry)
    } else if (copiesIn(entry, id).some(accepts))
      write(
        entry,
        (entry.query.state.data as Issue[]).filter((issue) => issue.id !== id),
      )
  }

  changeInbox(cache, ws, id, result)
  return result
}

/** A list can still have the copy from before an earlier change, so what is new to others may not be all that is new to it. */
const either = (a: ChangedDims, b: ChangedDims): ChangedDims => ({
  assignee: a.assignee || b.assignee,
  project: a.project || b.project,
  status: a.status || b.status,
})

interface ListChange {
  id: string
  patch: IssuePatch
  changed: ChangedDims
  /** The copy in the list, if it is loaded there. */
  held: Issue | undefined
  baseIssue: Issue | undefined
}

/** Whether the issue stays in a list, leaves it, or moves to another bucket; and whether only the server can tell. */
function changeList(
  list: BucketedIssueList,
  key: QueryKey,
  { id, patch, changed, held, baseIssue }: ListChange,
): { next: BucketedIssueList; isStale: boolean } {
  const { scope, filter, sort } = listContractFromKey(key)
  const known = held ?? baseIssue
  const isUnsorted =
    (sort['sort_by'] === 'updated_at' && patchChangesAnyIssueField(patch, known)) ||
    (sort['sort_by'] === 'last_activity' && patchChangesIssueActivity(patch, known))
  const dependsOnChange = listFilterDependsOn(
    scope,
    filter,
    held ? either(changed, issueChangedDims(patch, held)) : changed,
  )
  const matches = (issue: Issue | undefined) => issueMatchesListFilter(issue, scope, filter)
  const unchanged = { next: list, isStale: isUnsorted }
  const stale = { next: list, isStale: true }

  if (held) {
    const isMember = dependsOnChange ? matches({ ...held, ...patch }) : true
    const isStale = isUnsorted || patchNeedsInvalidation(patch) || isMember === 'unknown'
    return {
      next: isMember === false ? removeIssueFromBuckets(list, id) : patchIssueInBuckets(list, id, patch),
      isStale,
    }
  }

  if (!dependsOnChange && !changed.status) return unchanged
  const wasMember = matches(baseIssue)
  const isMember = matches(baseIssue && { ...baseIssue, ...patch })
  if (wasMember === false && isMember === false) return unchanged
  if (!baseIssue || wasMember !== true || isMember === 'unknown') return stale
  const from = issueStatusCategory(baseIssue)
  if (!isMember) return from ? { next: decrementBucketTotal(list, from), isStale: isUnsorted } : stale
  if (!changed.status || patch.status === undefined) return unchanged
  const to = issueStatusCategory(patch)
  if (!from || !to) return stale
  const next = moveBucketTotal(list, from, to)
  // The issue may now belong to the loaded part of its new bucket.
  return { next, isStale: isUnsorted || next !== list }
}

/** Notifications repeat some fields of their issue, and the server filters the archive by them. */
function changeInbox(cache: QueryClient, ws: string, id: string, result: IssueChangeResult): void {
  const { patch, prevIssue, staleKeys } = result
  if (!INBOX_FIELDS.some((field) => patch[field] !== undefined)) return
  if (INBOX_FIELDS.some((field) => patchFieldChanged(patch, prevIssue, field)))
    for (const family of [inboxKeys.archived(ws), inboxKeys.facets(ws)])
      for (const { queryKey } of cache.getQueryCache().findAll({ queryKey: family })) staleKeys.push(queryKey)
  patchInboxIssueProjection(cache, ws, id, inboxFieldsOf(patch, patch))
}

const inboxFieldsOf = (issue: Partial<Issue>, patch: IssuePatch): InboxIssuePatch =>
  Object.fromEntries(INBOX_FIELDS.filter((field) => patch[field] !== undefined).map((field) => [field, issue[field]]))

/**
 * Takes one failed change back, and nobody else's: an entry that has changed since loses only the values of this change. All of them are
 * read again. Of several changes, roll back the last one first.
 */
export function rollbackIssueChange(
  cache: QueryClient,
  ws: string,
  id: string,
  { patch, overwritten, prevIssue }: IssueChangeResult,
): void {
  restoreOverwritten(cache, overwritten)
  if (!prevIssue) return
  const undone = (copy: Issue): Issue => {
    const fields = (Object.keys(patch) as (keyof Issue)[]).filter(
      (field) => Object.is(copy[field], patch[field]) && !Object.is(copy[field], prevIssue[field]),
    )
    return fields.length === 0 ? copy : { ...copy, ...Object.fromEntries(fields.map((f) => [f, prevIssue[f]])) }
  }
  const isReadAgain = (key: QueryKey) => overwritten.some((entry) => entry.key === key)
  for (const entry of issueEntryIndex(cache).holding(ws, id)) {
    const { queryKey } = entry.query
    if (changeCopies(cache, entry, id, undone) && !isReadAgain(queryKey)) refresh(cache, queryKey, { exact: true })
  }
  patchInboxIssueProjection(cache, ws, id, inboxFieldsOf(prevIssue, patch))
}
