import type { ActorType } from './actor.ts'

/** One notification, with the fields of its issue that the inbox shows and filters by. */
export interface InboxItem {
  id: string
  workspace_id: string
  type: string
  title?: string
  body?: string | null
  issue_id: string | null
  actor_type?: ActorType | null
  actor_id?: string | null
  read: boolean
  archived?: boolean
  snoozed_until?: string | null
  details?: Record<string, unknown> | null
  issue_identifier?: string
  issue_title?: string
  issue_status?: string
  issue_priority?: string
  issue_project_id?: string | null
  issue_assignee_type?: ActorType | null
  issue_assignee_id?: string | null
  issue_label_ids?: string[]
  issue_due_date?: string | null
  created_at: string
}
