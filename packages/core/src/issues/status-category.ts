import type { Issue, IssueStatusCategory } from '../types/issue.ts'

/**
 * What a status means. Behaviour follows from its category, never from its key: workspaces add statuses of their own. Nothing here
 * reads the status catalog, so that cache writers can ask for every copy of an issue.
 */

/** From the first to the last in an issue's life. */
export const STATUS_ORDER = ['unstarted', 'started', 'done', 'closed'] as const satisfies IssueStatusCategory[]
export const ALL_STATUSES = STATUS_ORDER
export const CATEGORY_RANK: Record<IssueStatusCategory, number> = { unstarted: 0, started: 1, done: 2, closed: 3 }

export const BUILT_IN_STATUS_CATEGORY = {
  backlog: 'unstarted',
  todo: 'unstarted',
  in_progress: 'started',
  in_review: 'started',
  blocked: 'started',
  done: 'done',
  cancelled: 'closed',
} as const satisfies Record<string, IssueStatusCategory>

export type BuiltInIssueStatus = keyof typeof BUILT_IN_STATUS_CATEGORY
export const BUILT_IN_STATUS_ORDER = Object.keys(BUILT_IN_STATUS_CATEGORY) as BuiltInIssueStatus[]
export const BUILT_IN_RANK = Object.fromEntries(BUILT_IN_STATUS_ORDER.map((key, rank) => [key, rank])) as Record<
  BuiltInIssueStatus,
  number
>
/** For code without translations, and only where the catalog has no name. */
export const BUILT_IN_STATUS_LABEL: Record<BuiltInIssueStatus, string> = {
  backlog: 'Backlog',
  todo: 'To do',
  in_progress: 'In progress',
  in_review: 'In review',
  blocked: 'Blocked',
  done: 'Done',
  cancelled: 'Cancelled',
}

export const isIssueStatusCategory = (key: unknown): key is IssueStatusCategory =>
  typeof key === 'string' && Object.hasOwn(CATEGORY_RANK, key)

export const isBuiltInIssueStatus = (key: unknown): key is BuiltInIssueStatus =>
  typeof key === 'string' && Object.hasOwn(BUILT_IN_STATUS_CATEGORY, key)

/** Older servers have other words for some categories, or send a built-in status in place of one. */
export function normalizeIssueStatusCategory(value: unknown): IssueStatusCategory | null {
  if (value === 'completed') return 'done'
  if (value === 'canceled') return 'closed'
  if (isIssueStatusCategory(value)) return value
  return isBuiltInIssueStatus(value) ? BUILT_IN_STATUS_CATEGORY[value] : null
}

type StatusFields = { status?: string | null; status_category?: string | null }

/** Null for a status of the workspace's own that came without its category. */
export const issueStatusCategory = ({ status, status_category }: StatusFields): IssueStatusCategory | null =>
  normalizeIssueStatusCategory(status_category) ??
  (isBuiltInIssueStatus(status) ? BUILT_IN_STATUS_CATEGORY[status] : null)

/** For what must show something with nothing but a key at hand. */
export const statusCategoryOfKey = (key: string): IssueStatusCategory =>
  normalizeIssueStatusCategory(key) ?? 'unstarted'

/** Always answers, so it serves looks and buckets; never to name a column, which is the status itself. */
export const issueColumnCategory = (issue: StatusFields & { status: string }): IssueStatusCategory =>
  issueStatusCategory(issue) ?? statusCategoryOfKey(issue.status)

/** Keeps a patch's category in step with its status. An unknown one is cleared, or the old status's category would stay. */
export function normalizeStatusPatch<P extends Partial<Pick<Issue, 'status' | 'status_category'>>>(patch: P): P {
  if (patch.status === undefined) return patch
  return { ...patch, status_category: issueStatusCategory(patch) ?? undefined }
}

/** False as well when the category is unknown: callers are written so that "no" is the safe answer. */
export const issueBehavesAs = (issue: StatusFields, category: IssueStatusCategory): boolean =>
  issueStatusCategory(issue) === category

export const issueBehavesAsAny = (issue: StatusFields, categories: readonly IssueStatusCategory[]): boolean =>
  categories.some((category) => issueBehavesAs(issue, category))
