import type { Issue } from '../../types/issue.ts'
import { issueBehavesAsAny } from '../status-category.ts'

/** Whether an unfinished issue blocks this one. A finished issue is never blocked. */
export const isIssueWaiting = (issue: Pick<Issue, 'status' | 'status_category' | 'blocked_count'>): boolean =>
  (issue.blocked_count ?? 0) > 0 && !issueBehavesAsAny(issue, ['done', 'closed'])

export const isDuplicateIssue = ({ status, duplicate_of }: Pick<Issue, 'status' | 'duplicate_of'>): boolean =>
  status === 'cancelled' && duplicate_of !== null && duplicate_of !== undefined
