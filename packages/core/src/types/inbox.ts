import type { ActorType } from './actor.ts'

/** One notification, with the fields of its issue that the inbox shows and filters by. */
export interface InboxItem {
  id: string
  workspace_id: string
  recipient_type?: ActorType
  recipient_id?: string
  type: string
  title?: string
  body?: string | null
  issue_id: string | null
  actor_type?: ActorType | null
  actor_id?: string | null
  read: boolean
  archived?: boolean
  snoozed_until?: string | null
  /** When its issue was put off last. */
  snoozed_at?: string | null
  details?: Record<string, unknown> | null
  issue_identifier?: string
  issue_title?: string
  issue_status?: string | null
  /** Absent from servers that can't filter by it. */
  issue_priority?: string | null
  issue_project_id?: string | null
  issue_assignee_type?: ActorType | null
  issue_assignee_id?: string | null
  /** Absent from servers that send none of the issue's project, assignee, labels and due date. */
  issue_label_ids?: string[]
  issue_due_date?: string | null
  created_at: string
}

/** An issue that its reader has put off. */
export interface SnoozedInboxEntry {
  issue_id: string
  /** The notification that was snoozed. */
  item_id: string
  snoozed_until: string
  snoozed_at: string
  /** How many notifications have come since. */
  updates: number
  issue_title?: string
  issue_identifier?: string
  issue_status?: string | null
}

export type InboxDimension =
  | 'unread'
  | 'type'
  | 'actor'
  | 'received'
  | 'status'
  | 'priority'
  | 'agent'
  | 'project'
  | 'assignee'
  | 'label'
  | 'dueDate'

/** What narrows the inbox. Actors and assignees are written as type, a colon and the id; "none" stands for nobody or no project. */
export interface InboxFilters {
  unreadOnly: boolean
  types: string[]
  actors: string[]
  received: 'today' | 'last_7_days' | 'last_30_days' | null
  statuses: string[]
  priorities: string[]
  agent: 'running' | 'idle' | null
  projects: string[]
  assignees: string[]
  labels: string[]
  dueDates: string[]
  /** The dimensions that must not match. One without values has no effect. */
  negated: InboxDimension[]
}

/** A mark that an issue has something its reader has not seen. */
export interface IssueUnreadMark {
  issue_id: string
  outcome?: string
  agent_id?: string | null
  task_id?: string | null
  comment_id?: string | null
  created_at?: string
}

/** Only the values that differ from their default need to be there. */
export interface NotificationPreferences {
  workspace_id: string
  preferences: Record<string, string>
  /** The member has not yet been asked which of their actions archive a notification. */
  auto_archive_prompt: boolean
}
