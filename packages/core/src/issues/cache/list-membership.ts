import type { QueryKey } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'

/** The fields that can affect whether a list contains an issue, and whether a change alters them. */
export interface ChangedDims {
  assignee: boolean
  project: boolean
  status: boolean
}

/** The scope, filter and sort of a cached list, parsed from its key. */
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
  // Keys of exported windows have an additional segment.
  const [scope, filter, sort] = segments[0] === 'export' && segments.length > 3 ? segments.slice(1) : segments
  return { scope, filter: recordOr(filter), sort: recordOr(sort) }
}

/**
 * Whether a patch changes a field. Without a copy from before the change (`base`), every field in the patch counts as
 * changed. At worst this causes an unnecessary refetch.
 */
export const patchFieldChanged = (patch: Partial<Issue>, base: Issue | undefined, field: keyof Issue): boolean =>
  field in patch && (!base || (patch[field] ?? null) !== (base[field] ?? null))

export const patchChangesAnyIssueField = (patch: Partial<Issue>, base: Issue | undefined): boolean =>
  Object.keys(patch).some((field) => patchFieldChanged(patch, base, field as keyof Issue))

/**
 * Whether a patch may change the issue's last activity. Only the server knows what counts as activity, so any changed
 * field does. At worst this causes an unnecessary refetch.
 */
export const patchChangesIssueActivity = patchChangesAnyIssueField

/** Whether the patch has a status whose category is unknown. */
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

/**
 * If this returns false, the list stays correct after a change of fields, and a change of status only moves the issue
 * to another bucket.
 */
export function listFilterDependsOn(scope: unknown, filter: ListContract['filter'], changed: ChangedDims): boolean {
  if (scope === 'all') return changed.assignee
  if (changed.assignee && ASSIGNEE_FILTERS.some((field) => asksFor(filter[field]))) return true
  return changed.project && asksFor(filter['project_id'])
}

/** Whether a list contains an issue. "unknown" if only the server can tell, or if the copy lacks a field. */
export type Membership = boolean | 'unknown'

export function issueMatchesListFilter(
  issue: Partial<Issue> | undefined,
  scope: unknown,
  filter: ListContract['filter'],
): Membership {
  if (!issue || scope === 'all') return 'unknown'
  const answers: Membership[] = []
  const checkField = (field: keyof Issue, matches: (value: unknown) => boolean) =>
    answers.push(issue[field] === undefined ? 'unknown' : matches(issue[field]))
  const checkOneOf = (field: keyof Issue, wanted: unknown) =>
    checkField(field, (value) => value !== null && (wanted as unknown[]).includes(value))

  if (asksFor(filter['assignee_id'])) checkField('assignee_id', (id) => id === filter['assignee_id'])
  if (asksFor(filter['assignee_ids'])) checkOneOf('assignee_id', filter['assignee_ids'])
  if (asksFor(filter['assignee_types'])) checkOneOf('assignee_type', filter['assignee_types'])
  if (asksFor(filter['created_by_user_id'])) {
    const isCreator = (id: unknown) => id === filter['created_by_user_id']
    // Issues that an agent creates count as created by the member who asked for them.
    if (issue.creator_type === undefined) answers.push('unknown')
    else checkField(issue.creator_type === 'member' ? 'creator_id' : 'requester_id', isCreator)
  }
  if (asksFor(filter['creator_id'])) checkField('creator_id', (id) => id === filter['creator_id'])
  if (asksFor(filter['project_id'])) checkField('project_id', (id) => id === filter['project_id'])
  if (asksFor(filter['involves_user_id'])) answers.push('unknown')

  if (answers.includes(false)) return false
  return answers.includes('unknown') ? 'unknown' : true
}

/** Sort fields of a flat window whose order depends on the issue field of the same name. */
const SORT_FIELDS: (keyof Issue)[] = ['title', 'status', 'priority', 'created_at', 'start_date', 'due_date', 'position']

/** The changes that require a refetch of a flat window. */
interface WindowDependence {
  dims: (keyof ChangedDims)[]
  fields: (keyof Issue)[]
  onAnything: boolean
}

function windowDependence(key: QueryKey): WindowDependence {
  const { scope, filter, sort } = flatContractFromKey(key)
  const hasFilter = (...fields: string[]) => fields.some((field) => asksFor(filter[field]))
  const { sort_by: sortBy = 'position', date_field: dateField } = sort
  const dependsOn = (dim: keyof ChangedDims) => listFilterDependsOn(scope, filter, { ...UNCHANGED, [dim]: true })
  return {
    dims: [
      ...(dependsOn('assignee') || hasFilter('assignee_filters', 'include_no_assignee') ? ['assignee' as const] : []),
      ...(dependsOn('project') || hasFilter('project_ids', 'include_no_project') ? ['project' as const] : []),
      ...(hasFilter('statuses') ? ['status' as const] : []),
    ],
    fields: [
      ...(hasFilter('q') ? ['title' as const] : []),
      ...(hasFilter('priorities') ? ['priority' as const] : []),
      ...(hasFilter('top_level_only') ? ['parent_issue_id' as const] : []),
      ...(dateField === 'created_at' ? ['created_at' as const] : []),
      ...SORT_FIELDS.filter((field) => field === sortBy),
    ],
    onAnything: dateField === 'updated_at' || sortBy === 'updated_at' || sortBy === 'last_activity',
  }
}
const UNCHANGED: ChangedDims = { assignee: false, project: false, status: false }

/** What each window depends on, by its cache key. The results are cached, because each event checks every window. */
const dependences = new WeakMap<QueryKey, WindowDependence>()

/** Whether the window must be refetched after a change. Its loaded rows are always updated in place. */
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
