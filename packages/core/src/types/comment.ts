import type { ActorType } from './actor.ts'

export interface CommentReaction {
  id: string
  comment_id: string
  actor_type: ActorType
  actor_id: string
  emoji: string
  created_at?: string
}

export interface Comment {
  id: string
  issue_id: string
  type?: string
  content: string
  author_type: ActorType
  author_id: string
  parent_id?: string | null
  reactions?: CommentReaction[]
  attachments?: FileAttachment[]
  resolved_at?: string | null
  created_at: string
  updated_at?: string
  revision?: number
  issue_revision?: number
}

/** One row of an issue's timeline: a comment, or an activity with its action and details. */
export interface TimelineEntry {
  type: 'comment' | 'activity'
  id: string
  actor_type: ActorType
  actor_id: string
  created_at: string
  updated_at?: string
  action?: string
  details?: Record<string, unknown>
  content?: string
  comment_type?: string
  parent_id?: string | null
  reactions?: CommentReaction[]
  attachments?: FileAttachment[]
  resolved_at?: string | null
  revision?: number
}

export interface FileAttachment {
  id: string
  filename: string
  content_type?: string
  size_bytes?: number
  url: string
  download_url?: string
  created_at?: string
}
