import type { Issue } from '../../types/issue.ts'
import { issueBehavesAsAny } from '../status-category.ts'

/** Something unfinished holds it up. An issue that is itself finished waits for nothing. */
export const isIssueWaiting = (issue: Pick<Issue, 'status' | 'status_category' | 'blocked_count'>): boolean =>
  (issue.blocked_count ?? 0) > 0 && !issueBehavesAsAny(issue, ['done', 'closed'])

export const isDuplicateIssue = ({ status, duplicate_of }: Pick<Issue, 'status' | 'duplicate_of'>): boolean =>
  status === 'cancelled' && duplicate_of !== null && duplicate_of !== undefined
