import type { ActorType } from './actor.ts'

export interface CommentReaction {
  id: string
  comment_id: string
  actor_type: ActorType
  actor_id: string
  emoji: string
  created_at?: string
}

/** An active run that received a comment. */
export interface SupplementReceipt {
  task_id: string
  agent_id?: string
  status?: string
  failure_reason?: string | null
  delivered_at?: string | null
}

/** What a comment caused for one of the agents or squads that it addressed. */
export interface TriggerOutcome {
  target_type: string
  target_id: string
  /** "queued", "coalesced", "deferred" or "blocked". */
  status: string
  reason_code?: string
}

/** Fields shared by comment records and timeline entries. */
interface CommentFields {
  /** The comment that this one replies to. Absent for the root of a thread. */
  parent_id?: string | null
  reactions?: CommentReaction[]
  attachments?: FileAttachment[]
  resolved_at?: string | null
  resolved_by_type?: ActorType | null
  resolved_by_id?: string | null
  /** The agent run that posted the comment. */
  source_task_id?: string
  supplements?: SupplementReceipt[]
  /** The only receipt that servers without `supplements` send. */
  supplement_task_id?: string
  supplement_status?: string
  supplement_failure_reason?: string | null
  supplement_delivered_at?: string | null
  /** Set for a deleted comment that is kept because of its replies. */
  deleted_at?: string | null
  updated_at?: string
  /** Incremented by every change, including reactions. Older servers omit it. */
  revision?: number
}

export interface Comment extends CommentFields {
  id: string
  issue_id: string
  type?: string
  content: string
  author_type: ActorType
  author_id: string
  created_at: string
  /** Only in responses to creating and editing a comment. */
  trigger_outcomes?: TriggerOutcome[]
  /** Only in responses to creating and editing a comment: the issue's revision after the write. */
  issue_revision?: number
}

/** An entry of an issue's timeline: a comment, or an activity with its action and details. */
export interface TimelineEntry extends CommentFields {
  type: 'comment' | 'activity'
  id: string
  actor_type: ActorType
  actor_id: string
  actor_name?: string
  actor_avatar_url?: string | null
  created_at: string
  content?: string
  comment_type?: string
  action?: string
  details?: Record<string, unknown>
  /** The number of similar entries that were merged into this one. */
  coalesced_count?: number
}

export interface FileAttachment {
  id: string
  /** Differs from the current workspace for a file that was linked from another one. */
  workspace_id?: string
  filename: string
  /** The type that was sent with the upload. */
  content_type?: string
  size_bytes?: number
  /** The storage location, which the page can't always access. */
  url: string
  /** A URL for displaying the file. It can expire. Fetching the record again renews it. */
  download_url?: string
  /** A URL that needs no session and makes the browser save the file. */
  attachment_download_url?: string
  /** The URL used in Markdown, if it differs from `url`. */
  markdown_url?: string
  /** A smaller copy of an image. */
  thumbnail_url?: string
  /** The size of an image in pixels, if the server has measured it. */
  width?: number
  height?: number
  uploader_type?: string
  uploader_id?: string
  created_at?: string
  /** The comment that contains the file. */
  comment_id?: string | null
  /** The comment's author. Only in an issue's list of attachments, and omitted by older servers. */
  comment_author_type?: ActorType
  comment_author_id?: string
  comment_created_at?: string
}
