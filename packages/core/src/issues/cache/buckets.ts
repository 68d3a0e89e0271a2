import type { Issue, IssueStatusCategory } from '../../types/issue.ts'
import { issueColumnCategory, issueStatusCategory, normalizeStatusPatch, STATUS_ORDER } from '../status-category.ts'

/**
 * The first page of a workspace or my-issues list, one bucket for each status category. It is read by issue id. All functions here
 * answer the very list they were given when they change nothing.
 */
export interface BucketedIssueList {
  byStatus: Partial<Record<IssueStatusCategory, IssueBucket>>
}

export interface IssueBucket {
  issues: Issue[]
  /** Moves with each change, also for issues that are not loaded. */
  total: number
}

export const PAGINATED_CATEGORIES = STATUS_ORDER

const EMPTY_BUCKET: IssueBucket = { issues: [], total: 0 }

/** Files the answer of a list request. */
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

/** Before the first one with a greater position; behind those with the same. */
export function insertByPosition(issues: readonly Issue[], issue: Issue): Issue[] {
  const next = issues.findIndex(({ position }) => position > issue.position)
  return issues.toSpliced(next < 0 ? issues.length : next, 0, issue)
}

const changeTotal = (list: BucketedIssueList, category: IssueStatusCategory, by: number): BucketedIssueList => {
  const bucket = getBucket(list, category)
  const total = Math.max(0, bucket.total + by)
  return total === bucket.total ? list : setBucket(list, category, { ...bucket, total })
}

/** An issue is never listed twice, also when an event has moved it before the answer of its creation comes. */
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
 * Changes a loaded issue, and moves it to its place when its category or position changes. With a status of unknown category the list
 * stays as it is: the caller has to read it again.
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

/** For an issue outside the loaded part whose category changed. */
export const moveBucketTotal = (
  list: BucketedIssueList,
  from: IssueStatusCategory,
  to: IssueStatusCategory,
): BucketedIssueList => (from === to ? list : changeTotal(changeTotal(list, from, -1), to, 1))

/** For an issue outside the loaded part that left the list. */
export const decrementBucketTotal = (list: BucketedIssueList, category: IssueStatusCategory): BucketedIssueList =>
  changeTotal(list, category, -1)

export const flattenIssueBuckets = (list: BucketedIssueList): Issue[] =>
  STATUS_ORDER.flatMap((category) => getBucket(list, category).issues)
