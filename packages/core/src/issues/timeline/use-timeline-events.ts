import { useQueryClient } from '@tanstack/react-query'
import { refresh } from '../../cache/entries.ts'
import { reportPendingText } from '../../drafts/pending-text.ts'
import { useWSEvent, useWSReconnect } from '../../realtime/ws-context.ts'
import type { Comment, CommentReaction, TimelineEntry } from '../../types/comment.ts'
import { issueKeys } from '../keys.ts'
import {
  applyCommentReaction,
  applyCommentSnapshot,
  deleteTimelineComment,
  insertTimelineEntry,
} from './timeline-changes.ts'
import { commentToTimelineEntry } from './timeline-entries.ts'

interface CommentEvent {
  comment?: Comment
}

interface ReactionRemoved extends Pick<CommentReaction, 'comment_id' | 'emoji' | 'actor_type' | 'actor_id'> {
  issue_id: string
  comment_revision?: number
}

/**
 * Patches the cached timeline on realtime events, so that changes show before the refetch that the same events cause.
 */
export function useTimelineEvents(issueId: string): void {
  const cache = useQueryClient()
  const takeSnapshot = ({ comment }: CommentEvent) => {
    if (comment?.issue_id === issueId) applyCommentSnapshot(cache, issueId, comment)
  }
  useWSEvent('comment:created', ({ comment }: CommentEvent) => {
    if (comment?.issue_id === issueId) insertTimelineEntry(cache, issueId, commentToTimelineEntry(comment))
  })
  useWSEvent('comment:updated', takeSnapshot)
  useWSEvent('comment:resolved', (event: CommentEvent) => {
    // Stores the reply that is being written, because a resolved thread stays unfolded only if it has an unsent reply.
    reportPendingText()
    takeSnapshot(event)
  })
  useWSEvent('comment:unresolved', takeSnapshot)
  useWSEvent('comment:deleted', ({ comment_id, issue_id }: { comment_id: string; issue_id: string }) => {
    if (issue_id !== issueId) return
    // Stores the reply that is being written, because a deleted thread stays only if it has an unsent reply.
    reportPendingText()
    deleteTimelineComment(cache, issueId, comment_id, false)
  })
  useWSEvent('activity:created', ({ issue_id, entry }: { issue_id: string; entry?: TimelineEntry }) => {
    if (issue_id === issueId && entry?.id) insertTimelineEntry(cache, issueId, entry)
  })
  useWSEvent('reaction:added', (event: { reaction?: CommentReaction; issue_id: string; comment_revision?: number }) => {
    const { reaction, issue_id, comment_revision: revision } = event
    if (issue_id === issueId && reaction)
      applyCommentReaction(cache, issueId, { commentId: reaction.comment_id, revision, added: reaction })
  })
  useWSEvent('reaction:removed', ({ issue_id, comment_id, comment_revision, ...removed }: ReactionRemoved) => {
    if (issue_id === issueId)
      applyCommentReaction(cache, issueId, { commentId: comment_id, revision: comment_revision, removed })
  })
  useWSReconnect(() => refresh(cache, issueKeys.timeline(issueId)))
}
