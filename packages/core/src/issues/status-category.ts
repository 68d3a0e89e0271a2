import type { Issue, IssueStatusCategory } from '../types/issue.ts'

/**
 * Statuses have a category that determines their behaviour. Never check a status's key for that, because workspaces can
 * add their own. Nothing here uses the status catalog, so cache code can call it for every copy of an issue.
 */

/** The status categories in the order of an issue's lifecycle. */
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
/** English names of the built-in statuses, for code outside of React. Used only if the catalog has no name. */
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

/**
 * Converts a category from the server. Older servers use other names for some categories, or send a built-in status
 * instead.
 */
export function normalizeIssueStatusCategory(value: unknown): IssueStatusCategory | null {
  if (value === 'completed') return 'done'
  if (value === 'canceled') return 'closed'
  if (isIssueStatusCategory(value)) return value
  return isBuiltInIssueStatus(value) ? BUILT_IN_STATUS_CATEGORY[value] : null
}

type StatusFields = { status?: string | null; status_category?: string | null }

/** The category of an issue's status. Null for a custom status whose category is missing. */
export const issueStatusCategory = ({ status, status_category }: StatusFields): IssueStatusCategory | null =>
  normalizeIssueStatusCategory(status_category) ??
  (isBuiltInIssueStatus(status) ? BUILT_IN_STATUS_CATEGORY[status] : null)

/** The category of a status, for code that only has its key. Custom statuses count as unstarted. */
export const statusCategoryOfKey = (key: string): IssueStatusCategory =>
  normalizeIssueStatusCategory(key) ?? 'unstarted'

/**
 * The category of an issue's status, for icons and buckets. Never null. Don't use it for columns, because each status
 * has its own.
 */
export const issueColumnCategory = (issue: StatusFields & { status: string }): IssueStatusCategory =>
  issueStatusCategory(issue) ?? statusCategoryOfKey(issue.status)

/**
 * Updates a patch's category to match its status. An unknown category is cleared, because otherwise the previous
 * status's one would stay.
 */
export function normalizeStatusPatch<P extends Partial<Pick<Issue, 'status' | 'status_category'>>>(patch: P): P {
  if (patch.status === undefined) return patch
  return { ...patch, status_category: issueStatusCategory(patch) ?? undefined }
}

/**
 * Whether the issue's status has this category. Also false if the category is unknown, so callers must treat false as
 * the safe case.
 */
export const issueBehavesAs = (issue: StatusFields, category: IssueStatusCategory): boolean =>
  issueStatusCategory(issue) === category

export const issueBehavesAsAny = (issue: StatusFields, categories: readonly IssueStatusCategory[]): boolean =>
  categories.some((category) => issueBehavesAs(issue, category))
