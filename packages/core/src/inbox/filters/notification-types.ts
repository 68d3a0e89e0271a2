/**
 * Sorts notification types into the groups that the type filter offers, and stored filters keep
 * only the values listed here.
 */
export const INBOX_TYPE_GROUPS = ['mention', 'comment', 'assign', 'review', 'change', 'run', 'system'] as const
export type InboxTypeGroup = (typeof INBOX_TYPE_GROUPS)[number]

/**
 * "system" has no list because it is the fallback: "autopilot_paused" appears nowhere here and so
 * lands there. Any other new group needs an entry to compile.
 */
const TYPES_OF_GROUP: Record<Exclude<InboxTypeGroup, 'system'>, string[]> = {
  mention: ['mentioned', 'doc_mentioned'],
  comment: ['new_comment', 'doc_comment', 'reaction_added'],
  assign: ['issue_assigned', 'unassigned', 'assignee_changed'],
  review: ['review_requested'],
  change: [
    'issue_subscribed',
    'issue_created',
    'status_changed',
    'priority_changed',
    'start_date_changed',
    'due_date_changed',
    'children_done',
    'blockers_done',
  ],
  run: [
    'task_completed',
    'task_failed',
    'agent_blocked',
    'agent_completed',
    'quick_create_done',
    'quick_create_failed',
    'quick_create_unconfirmed',
  ],
}
/**
 * Inverted once for direct lookup. A type listed twice would get the later group.
 */
const groupOfType = new Map(
  Object.entries(TYPES_OF_GROUP).flatMap(([group, types]) => types.map((type) => [type, group as InboxTypeGroup])),
)

/** The group of a notification type. Unknown types belong to the system group. */
export const inboxTypeGroup = (type: string): InboxTypeGroup => groupOfType.get(type) ?? 'system'
