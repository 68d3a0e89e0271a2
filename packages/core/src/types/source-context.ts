import type { ActorType } from './actor.ts'

/** How an author's account has changed since their comment was captured. */
export interface SourceAuthorState {
  type: ActorType
  id: string
  /**
   * "unavailable", "renamed", "archived", "deleted_agent" or "no_longer_in_workspace". Any other value means no change.
   */
  state: string
  current_name?: string | null
}

interface CapturedSourceComment {
  id: string
  author?: { name: string; type?: ActorType; id?: string }
  content: string
  created_at: string
  deleted: boolean
}

/** A copy of the discussion that an issue was created from, and its current location. */
export interface IssueSourceContext {
  source_issue: { identifier: string; title: string; description: string }
  comment_thread: CapturedSourceComment[]
  anchor_comment_id: string
  source_author_state?: SourceAuthorState[]
  /** "available" if the comment can still be opened. */
  anchor_comment_state?: string
  current_source?: { issue_id: string; identifier: string; anchor_comment_id: string } | null
  can_open_current_source?: boolean
}
