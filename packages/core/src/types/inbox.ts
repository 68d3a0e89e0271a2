import type { ActorType } from './actor.ts'

/** A notification, including the fields of its issue that the inbox shows and filters by. */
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
  /** When the notification's issue was last snoozed. */
  snoozed_at?: string | null
  details?: Record<string, unknown> | null
  issue_identifier?: string
  issue_title?: string
  issue_status?: string | null
  /** Omitted by servers that don't support this filter. */
  issue_priority?: string | null
  issue_project_id?: string | null
  issue_assignee_type?: ActorType | null
  issue_assignee_id?: string | null
  /** Older servers omit the issue's project, assignee, labels and due date together. */
  issue_label_ids?: string[]
  issue_due_date?: string | null
  created_at: string
}

/** An issue that the user has snoozed. */
export interface SnoozedInboxEntry {
  issue_id: string
  /** The notification that was snoozed. */
  item_id: string
  snoozed_until: string
  snoozed_at: string
  /** The number of notifications since the snooze. */
  updates: number
  issue_title?: string
  issue_identifier?: string
  issue_status?: string | null
}

/** Marks an issue that has updates the user hasn't seen. */
export interface IssueUnreadMark {
  issue_id: string
  outcome?: string
  agent_id?: string | null
  task_id?: string | null
  comment_id?: string | null
  created_at?: string
}

/** Values that are equal to their default may be missing. */
export interface NotificationPreferenceResponse {
  workspace_id: string
  preferences: Record<string, string>
  /** Whether the member must still be asked which of their actions should archive a notification. */
  auto_archive_prompt: boolean
}
