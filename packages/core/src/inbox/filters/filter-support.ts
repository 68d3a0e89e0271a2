import type { InboxItem } from '../../types/inbox.ts'
import type { InboxFilterSupport } from './inbox-filters.ts'

/** Detects whether the server sends a field. Notifications without an issue never have it, so they are ignored. */
const supportFor =
  (field: 'issue_priority' | 'issue_label_ids') =>
  (items: readonly InboxItem[]): InboxFilterSupport => {
    const ofIssues = items.filter(({ issue_id }) => issue_id !== null)
    if (ofIssues.length === 0) return 'unknown'
    return ofIssues.some((item) => item[field] !== undefined) ? 'supported' : 'unsupported'
  }

export const inboxPriorityFilterSupport = supportFor('issue_priority')
/**
 * Detects whether the server supports filters by project, assignee, labels and due date. Servers support all of them or
 * none.
 */
export const inboxIssueFieldsSupport = supportFor('issue_label_ids')
