import type { QueryKey } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'

/** The fields on which membership in a list can depend, and whether a change really alters them. */
export interface ChangedDims {
  assignee: boolean
  project: boolean
  status: boolean
}

/** What a cached list asked the server for, as its key tells. */
export interface ListContract {
  scope?: unknown
  filter: Record<string, unknown>
  sort: Record<string, unknown>
}

const recordOr = (segment: unknown): Record<string, unknown> => (segment ?? {}) as Record<string, unknown>

export const listContractFromKey = ([, , family, ...segments]: QueryKey): ListContract =>
  family === 'my'
    ? { scope: segments[0], filter: recordOr(segments[1]), sort: recordOr(segments[2]) }
    : { filter: {}, sort: recordOr(segments[0]) }

export function flatContractFromKey([, , , ...segments]: QueryKey): ListContract {
  // Windows read for an export have one segment more.
  const [scope, filter, sort] = segments[0] === 'export' && segments.length > 3 ? segments.slice(1) : segments
  return { scope, filter: recordOr(filter), sort: recordOr(sort) }
}

/** Without a copy from before the change every field that the patch carries counts as changed: one read too many at worst. */
export const patchFieldChanged = (patch: Partial<Issue>, base: Issue | undefined, field: keyof Issue): boolean =>
  field in patch && (!base || (patch[field] ?? null) !== (base[field] ?? null))

export const patchChangesAnyIssueField = (patch: Partial<Issue>, base: Issue | undefined): boolean =>
  Object.keys(patch).some((field) => patchFieldChanged(patch, base, field as keyof Issue))

/** What the server calls activity is its own affair, so any change counts: one read too many at worst. */
export const patchChangesIssueActivity = patchChangesAnyIssueField

/** It carries a status whose category nobody can tell without the server. */
export const patchNeedsInvalidation = (patch: Partial<Issue>): boolean =>
  patch.status !== undefined && patch.status_category === undefined

export const issueChangedDims = (patch: Partial<Issue>, base: Issue | undefined): ChangedDims => ({
  assignee: patchFieldChanged(patch, base, 'assignee_id') || patchFieldChanged(patch, base, 'assignee_type'),
  project: patchFieldChanged(patch, base, 'project_id'),
  status: patchFieldChanged(patch, base, 'status'),
})

const ASSIGNEE_FILTERS = ['assignee_id', 'assignee_ids', 'assignee_types', 'involves_user_id']

const asksFor = (value: unknown): boolean =>
  Array.isArray(value) ? value.length > 0 : value !== undefined && value !== null && value !== false && value !== ''

/** When it does not, a change of fields leaves the list exact. A change of status only moves the issue to another bucket. */
export function listFilterDependsOn(scope: unknown, filter: ListContract['filter'], changed: ChangedDims): boolean {
  if (scope === 'all') return changed.assignee
  if (changed.assignee && ASSIGNEE_FILTERS.some((field) => asksFor(filter[field]))) return true
  return changed.project && asksFor(filter['project_id'])
}

/** "unknown" where only the server can tell, or the copy lacks a field. */
export type Membership = boolean | 'unknown'

export function issueMatchesListFilter(
  issue: Partial<Issue> | undefined,
  scope: unknown,
  filter: ListContract['filter'],
): Membership {
  if (!issue || scope === 'all') return 'unknown'
  const answers: Membership[] = []
  const hold = (field: keyof Issue, matches: (value: unknown) => boolean) =>
    answers.push(issue[field] === undefined ? 'unknown' : matches(issue[field]))
  const holdOneOf = (field: keyof Issue, wanted: unknown) =>
    hold(field, (value) => value !== null && (wanted as unknown[]).includes(value))

  if (asksFor(filter['assignee_id'])) hold('assignee_id', (id) => id === filter['assignee_id'])
  if (asksFor(filter['assignee_ids'])) holdOneOf('assignee_id', filter['assignee_ids'])
  if (asksFor(filter['assignee_types'])) holdOneOf('assignee_type', filter['assignee_types'])
  if (asksFor(filter['created_by_user_id'])) {
    const isCreator = (id: unknown) => id === filter['created_by_user_id']
    // What an agent creates belongs to the member for whom it did.
    if (issue.creator_type === undefined) answers.push('unknown')
    else hold(issue.creator_type === 'member' ? 'creator_id' : 'requester_id', isCreator)
  }
  if (asksFor(filter['creator_id'])) hold('creator_id', (id) => id === filter['creator_id'])
  if (asksFor(filter['project_id'])) hold('project_id', (id) => id === filter['project_id'])
  if (asksFor(filter['involves_user_id'])) answers.push('unknown')

  if (answers.includes(false)) return false
  return answers.includes('unknown') ? 'unknown' : true
}

/** Sorts of a flat window that a change of the field of the same name can upset. */
const SORT_FIELDS: (keyof Issue)[] = ['title', 'status', 'priority', 'created_at', 'start_date', 'due_date', 'position']

/** What a change has to alter for a flat window to be read again. */
interface WindowDependence {
  dims: (keyof ChangedDims)[]
  fields: (keyof Issue)[]
  onAnything: boolean
}

function windowDependence(key: QueryKey): WindowDependence {
  const { scope, filter, sort } = flatContractFromKey(key)
  const asks = (...fields: string[]) => fields.some((field) => asksFor(filter[field]))
  const { sort_by: sortBy = 'position', date_field: dateField } = sort
  const dependsOn = (dim: keyof ChangedDims) => listFilterDependsOn(scope, filter, { ...UNCHANGED, [dim]: true })
  return {
    dims: [
      ...(dependsOn('assignee') || asks('assignee_filters', 'include_no_assignee') ? ['assignee' as const] : []),
      ...(dependsOn('project') || asks('project_ids', 'include_no_project') ? ['project' as const] : []),
      ...(asks('statuses') ? ['status' as const] : []),
    ],
    fields: [
      ...(asks('q') ? ['title' as const] : []),
      ...(asks('priorities') ? ['priority' as const] : []),
      ...(asks('top_level_only') ? ['parent_issue_id' as const] : []),
      ...(dateField === 'created_at' ? ['created_at' as const] : []),
      ...SORT_FIELDS.filter((field) => field === sortBy),
    ],
    onAnything: dateField === 'updated_at' || sortBy === 'updated_at' || sortBy === 'last_activity',
  }
}
const UNCHANGED: ChangedDims = { assignee: false, project: false, status: false }

/** Each event asks this of every cached window. */
const dependences = new WeakMap<QueryKey, WindowDependence>()

/** Loaded rows are always changed in place. This tells whether the window must be read again as well. */
export function flatWindowNeedsReconcile(
  key: QueryKey,
  patch: Partial<Issue>,
  base: Issue | undefined,
  changed: ChangedDims,
): boolean {
  const { dims, fields, onAnything } = dependences.get(key) ?? windowDependence(key)
  if (!dependences.has(key)) dependences.set(key, { dims, fields, onAnything })
  return (
    dims.some((dim) => changed[dim]) ||
    fields.some((field) => patchFieldChanged(patch, base, field)) ||
    (onAnything && patchChangesAnyIssueField(patch, base))
  )
}
