import type { Issue, IssueStatusCategory } from '../../types/issue.ts'
import { issueColumnCategory, issueStatusCategory, normalizeStatusPatch, STATUS_ORDER } from '../status-category.ts'

/**
 * The first page of a workspace or my-issues list, split into one bucket for each status category. It is used for
 * lookups by issue id. All functions here return the same list if they change nothing.
 */
export interface BucketedIssueList {
  byStatus: Partial<Record<IssueStatusCategory, IssueBucket>>
}

export interface IssueBucket {
  issues: Issue[]
  /** Updated with each change, even of issues that aren't loaded. */
  total: number
}

export const PAGINATED_CATEGORIES = STATUS_ORDER

const EMPTY_BUCKET: IssueBucket = { issues: [], total: 0 }

/** Builds the buckets from the response of a list request. */
export function bucketIssues(issues: readonly Issue[]): BucketedIssueList {
  const byStatus = Object.fromEntries(STATUS_ORDER.map((category) => [category, { issues: [] as Issue[], total: 0 }]))
  for (const issue of issues) {
    const bucket = byStatus[issueColumnCategory(issue)]!
    bucket.issues.push(issue)
    bucket.total += 1
  }
  return { byStatus }
}

export const getBucket = (list: BucketedIssueList, category: IssueStatusCategory): IssueBucket =>
  list.byStatus[category] ?? EMPTY_BUCKET

export const setBucket = (
  list: BucketedIssueList,
  category: IssueStatusCategory,
  bucket: IssueBucket,
): BucketedIssueList => ({ ...list, byStatus: { ...list.byStatus, [category]: bucket } })

export function findIssueLocation(
  list: BucketedIssueList,
  id: string,
): { category: IssueStatusCategory; issue: Issue } | undefined {
  for (const category of STATUS_ORDER) {
    const issue = getBucket(list, category).issues.find((held) => held.id === id)
    if (issue) return { category, issue }
  }
  return undefined
}

/** Inserts an issue before the first one with a higher position. */
export function insertByPosition(issues: readonly Issue[], issue: Issue): Issue[] {
  const next = issues.findIndex(({ position }) => position > issue.position)
  return issues.toSpliced(next < 0 ? issues.length : next, 0, issue)
}

const changeTotal = (list: BucketedIssueList, category: IssueStatusCategory, by: number): BucketedIssueList => {
  const bucket = getBucket(list, category)
  const total = Math.max(0, bucket.total + by)
  return total === bucket.total ? list : setBucket(list, category, { ...bucket, total })
}

/**
 * Adds a new issue to its bucket. Does nothing if it is already there, because an event may have added it before the
 * response of its creation arrives.
 */
export function addIssueToBuckets(list: BucketedIssueList, issue: Issue): BucketedIssueList {
  const category = issueStatusCategory(issue)
  if (!category || findIssueLocation(list, issue.id)) return list
  const { issues, total } = getBucket(list, category)
  return setBucket(list, category, { issues: [...issues, issue], total: total + 1 })
}

export function removeIssueFromBuckets(list: BucketedIssueList, id: string): BucketedIssueList {
  const held = findIssueLocation(list, id)
  if (!held) return list
  const { issues, total } = getBucket(list, held.category)
  return setBucket(list, held.category, {
    issues: issues.filter((issue) => issue.id !== id),
    total: Math.max(0, total - 1),
  })
}

/**
 * Changes a loaded issue, and moves it if its category or position changes. If the new status has an unknown category,
 * the list stays unchanged and the caller must refetch it.
 */
export function patchIssueInBuckets(list: BucketedIssueList, id: string, rawPatch: Partial<Issue>): BucketedIssueList {
  const held = findIssueLocation(list, id)
  if (!held) return list
  const patch = normalizeStatusPatch(rawPatch)
  const target = patch.status === undefined ? held.category : issueStatusCategory(patch)
  if (!target) return list

  const issue = { ...held.issue, ...patch }
  if (target === held.category) {
    const bucket = getBucket(list, target)
    const issues =
      issue.position === held.issue.position
        ? bucket.issues.map((other) => (other.id === id ? issue : other))
        : insertByPosition(
            bucket.issues.filter((other) => other.id !== id),
            issue,
          )
    return setBucket(list, target, { ...bucket, issues })
  }
  const { issues, total } = getBucket(list, target)
  return setBucket(removeIssueFromBuckets(list, id), target, {
    issues: insertByPosition(issues, issue),
    total: total + 1,
  })
}

/** Updates the totals for an issue that isn't loaded and has changed its category. */
export const moveBucketTotal = (
  list: BucketedIssueList,
  from: IssueStatusCategory,
  to: IssueStatusCategory,
): BucketedIssueList => (from === to ? list : changeTotal(changeTotal(list, from, -1), to, 1))

/** Updates the total for an issue that isn't loaded and has left the list. */
export const decrementBucketTotal = (list: BucketedIssueList, category: IssueStatusCategory): BucketedIssueList =>
  changeTotal(list, category, -1)

export const flattenIssueBuckets = (list: BucketedIssueList): Issue[] =>
  STATUS_ORDER.flatMap((category) => getBucket(list, category).issues)
