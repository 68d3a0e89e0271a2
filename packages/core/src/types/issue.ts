import type { ActorType } from './actor.ts'
import type { IssueSourceContext } from './source-context.ts'

export type IssueStatusCategory = 'unstarted' | 'started' | 'done' | 'closed'
export type IssuePriority = 'urgent' | 'high' | 'medium' | 'low' | 'none'

export interface IssueLabel {
  id: string
  name: string
  color: string
}

export interface IssueBlockerRef {
  id: string
  identifier: string
  title: string
  status: string
  /** The blocker is finished, so it no longer blocks the issue. */
  closed: boolean
  /** "stage" relations follow from the order of sibling issues and can't be removed manually. */
  via?: 'manual' | 'stage'
}

export interface IssueReaction {
  id: string
  emoji: string
  actor_type: ActorType
  actor_id: string
  created_at?: string
}

export interface Issue {
  id: string
  workspace_id: string
  number: number
  /** The issue's public identifier: the workspace's prefix, a hyphen and the issue's number, such as "ABC-12". */
  identifier: string
  title: string
  description?: string | null
  /** The key of the issue's status in the workspace's status catalog. */
  status: string
  status_category?: IssueStatusCategory
  priority: IssuePriority
  assignee_type?: ActorType | null
  assignee_id?: string | null
  creator_type?: ActorType
  creator_id?: string
  /** The member for whom an agent created the issue. */
  requester_id?: string | null
  project_id?: string | null
  parent_issue_id?: string | null
  stage?: number | null
  position: number
  /** Dates without a time, in the format YYYY-MM-DD. */
  start_date?: string | null
  due_date?: string | null
  labels?: IssueLabel[]
  properties?: Record<string, unknown>
  metadata?: Record<string, unknown>
  /**
   * The issues that block this one, and in `blocking` those that it blocks. Absent if the response doesn't include
   * relations.
   */
  blocked_by?: IssueBlockerRef[]
  blocking?: IssueBlockerRef[]
  /** The number of unfinished blockers, including those that the user can't access. */
  blocked_count?: number
  duplicate_of?: { id: string; identifier: string; title: string } | null
  /** The reactions to the issue. Only the response for a single issue includes them, not lists. */
  reactions?: IssueReaction[]
  /** The discussion that the issue was created from. Only the response for a single issue includes it. */
  source_context?: IssueSourceContext | null
  created_at: string
  updated_at: string
  last_activity_at?: string
  /** Incremented by every change, so the copy with the higher revision is newer. Older servers omit it. */
  revision?: number
}

/** A person or agent who is notified of an issue's changes. */
export interface IssueSubscriber {
  issue_id: string
  user_type: 'member' | 'agent'
  user_id: string
  /** "manual" if the person has subscribed themselves. */
  reason: string
  /** "key_updates" if only important changes are sent. */
  delivery?: string
  created_at?: string
}

/** A status in the workspace's status catalog. */
export interface IssueStatus {
  id: string
  workspace_id?: string
  key: string
  name: string
  description?: string
  category: IssueStatusCategory
  color?: string | null
  icon?: string | null
  is_system: boolean
  position: number
  archived_at?: string | null
}

export interface WorkspaceLabel extends IssueLabel {
  description?: string | null
  resource_type?: 'issue' | 'skill'
  usage_count?: number
  updated_at?: string
}
