import type { ActorType } from './actor.ts'

export interface CommentReaction {
  id: string
  comment_id: string
  actor_type: ActorType
  actor_id: string
  emoji: string
  created_at?: string
}

/** A running turn that a comment steered. */
export interface SupplementReceipt {
  task_id: string
  agent_id?: string
  status?: string
  failure_reason?: string | null
  delivered_at?: string | null
}

/** What became of one agent or squad that a comment addressed. */
export interface TriggerOutcome {
  target_type: string
  target_id: string
  /** "queued", "coalesced", "deferred" or "blocked". */
  status: string
  reason_code?: string
}

/** What a comment has both on its own and as an entry of the timeline. */
interface CommentFields {
  /** The comment this one answers; none on the root of a thread. */
  parent_id?: string | null
  reactions?: CommentReaction[]
  attachments?: FileAttachment[]
  resolved_at?: string | null
  resolved_by_type?: ActorType | null
  resolved_by_id?: string | null
  /** The agent run that posted it. */
  source_task_id?: string
  supplements?: SupplementReceipt[]
  /** The one receipt that servers without `supplements` send. */
  supplement_task_id?: string
  supplement_status?: string
  supplement_failure_reason?: string | null
  supplement_delivered_at?: string | null
  /** Set on a deleted comment that is kept for its replies. */
  deleted_at?: string | null
  updated_at?: string
  /** Rises with every change, reactions included. Older servers send none. */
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
  /** In the answers to create and edit only. */
  trigger_outcomes?: TriggerOutcome[]
  /** In the answers to create and edit only: the issue's revision after the write. */
  issue_revision?: number
}

/** One row of an issue's timeline: a comment, or an activity with its action and details. */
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
  /** How many like entries this one stands for. */
  coalesced_count?: number
}

export interface FileAttachment {
  id: string
  /** Differs from the current one for a file that was linked from elsewhere. */
  workspace_id?: string
  filename: string
  /** As given at the upload. */
  content_type?: string
  size_bytes?: number
  /** Where the file is stored, which the page can't always load. */
  url: string
  /** To show the file from. It can expire; reading the record again renews it. */
  download_url?: string
  /** Needs no session, and makes the server answer with a file to save. */
  attachment_download_url?: string
  /** What a text links to, where it differs from `url`. */
  markdown_url?: string
  /** A smaller copy of an image. */
  thumbnail_url?: string
  /** Of an image, in pixels, if the server measured it. */
  width?: number
  height?: number
  uploader_type?: string
  uploader_id?: string
  created_at?: string
  /** The comment that delivered the file. */
  comment_id?: string | null
  /** Of that comment. Only an issue's list of attachments has these, and older servers leave them out. */
  comment_author_type?: ActorType
  comment_author_id?: string
  comment_created_at?: string
}
