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
  /** It has finished, and so holds nothing up any more. */
  closed: boolean
  /** "stage" follows from the order of sibling issues and can't be removed by hand. */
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
  /** The workspace's issue prefix, a hyphen and the number. */
  identifier: string
  title: string
  description?: string | null
  /** A key of the workspace's status catalog. */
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
  /** Calendar days, YYYY-MM-DD. */
  start_date?: string | null
  due_date?: string | null
  labels?: IssueLabel[]
  properties?: Record<string, unknown>
  metadata?: Record<string, unknown>
  /** Absent from records that carry no relations. */
  blocked_by?: IssueBlockerRef[]
  blocking?: IssueBlockerRef[]
  /** Unfinished blockers, those that the reader can't see included. */
  blocked_count?: number
  duplicate_of?: { id: string; identifier: string; title: string } | null
  /** On a single issue only; rows of lists carry none. */
  reactions?: IssueReaction[]
  /** On a single issue only: the discussion that it was made from. */
  source_context?: IssueSourceContext | null
  created_at: string
  updated_at: string
  last_activity_at?: string
  /** Rises with every change. A copy with a higher revision is the newer one; older servers send none. */
  revision?: number
}

/** One person or agent that hears of an issue's changes. */
export interface IssueSubscriber {
  issue_id: string
  user_type: 'member' | 'agent'
  user_id: string
  /** "manual" for a subscription made by hand. */
  reason: string
  /** "key_updates" when only those arrive. */
  delivery?: string
  created_at?: string
}

/** One entry of the workspace's status catalog. */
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
