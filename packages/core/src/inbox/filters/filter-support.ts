import type { InboxItem } from '../../types/inbox.ts'
import type { InboxFilterSupport } from './inbox-filters.ts'

/** A row tells what its server sends. Notifications without an issue tell nothing. */
const supportFor =
  (field: 'issue_priority' | 'issue_label_ids') =>
  (items: readonly InboxItem[]): InboxFilterSupport => {
    const ofIssues = items.filter(({ issue_id }) => issue_id !== null)
    if (ofIssues.length === 0) return 'unknown'
    return ofIssues.some((item) => item[field] !== undefined) ? 'supported' : 'unsupported'
  }

export const inboxPriorityFilterSupport = supportFor('issue_priority')
/** For project, assignee, labels and due date, which came to servers together. */
export const inboxIssueFieldsSupport = supportFor('issue_label_ids')
