import { groupRows } from '../../lib/group-rows.ts'
import type { Comment, TimelineEntry } from '../../types/comment.ts'
import { sortTimelineEntriesAsc } from '../mutations/comment-threads.ts'

/**
 * Converts a comment to a timeline entry. It lacks `actor_name` and `actor_avatar_url`, which a `Comment` doesn't have.
 * See `replaceEntry`.
 */
export function commentToTimelineEntry(comment: Comment): TimelineEntry {
  return {
    type: 'comment',
    id: comment.id,
    actor_type: comment.author_type,
    actor_id: comment.author_id,
    content: comment.content ?? '',
    comment_type: comment.type,
    parent_id: comment.parent_id,
    reactions: comment.reactions ?? [],
    attachments: comment.attachments ?? [],
    created_at: comment.created_at,
    updated_at: comment.updated_at,
    revision: comment.revision,
    resolved_at: comment.resolved_at,
    resolved_by_type: comment.resolved_by_type,
    resolved_by_id: comment.resolved_by_id,
    source_task_id: comment.source_task_id,
    supplements: comment.supplements,
    supplement_task_id: comment.supplement_task_id,
    supplement_status: comment.supplement_status,
    supplement_failure_reason: comment.supplement_failure_reason,
    supplement_delivered_at: comment.supplement_delivered_at,
    deleted_at: comment.deleted_at,
  }
}

/**
 * Converts a newer copy of a cached comment, and keeps the author's name and avatar, which only the cached entry has.
 */
export const replaceEntry = (held: TimelineEntry, comment: Comment): TimelineEntry => ({
  ...commentToTimelineEntry(comment),
  ...(held.actor_name !== undefined && { actor_name: held.actor_name }),
  ...(held.actor_avatar_url !== undefined && { actor_avatar_url: held.actor_avatar_url }),
})

/**
 * Merges a separately fetched thread into the timeline. Of two copies of a comment, the one with the higher revision
 * wins.
 */
export function mergeCommentThread(timeline: TimelineEntry[], comments: readonly Comment[]): TimelineEntry[] {
  if (comments.length === 0) return timeline
  const entries = new Map(comments.map((comment) => [comment.id, commentToTimelineEntry(comment)]))
  const byId = new Map(comments.map((comment) => [comment.id, comment]))
  for (const held of timeline) {
    const comment = byId.get(held.id)
    const isNewer = comment?.revision !== undefined && held.revision !== undefined && comment.revision > held.revision
    entries.set(held.id, isNewer ? replaceEntry(held, comment) : held)
  }
  return sortTimelineEntriesAsc([...entries.values()])
}

/** Groups replies by the id of the comment that they answer. */
export const repliesByParent = (entries: readonly TimelineEntry[]): Map<string, TimelineEntry[]> =>
  groupRows(
    entries.filter(({ type, parent_id }) => type === 'comment' && parent_id),
    ({ parent_id }) => parent_id!,
  )

/** All comments below a root, including replies to replies, oldest first. */
export function collectThreadReplies(
  rootId: string,
  replies: ReadonlyMap<string, readonly TimelineEntry[]>,
): TimelineEntry[] {
  const found = new Map<string, TimelineEntry>()
  const open = [rootId]
  for (let id = open.pop(); id !== undefined; id = open.pop())
    for (const reply of replies.get(id) ?? []) {
      if (reply.id === rootId || found.has(reply.id)) continue
      found.set(reply.id, reply)
      open.push(reply.id)
    }
  return found.size < 2 ? [...found.values()] : sortTimelineEntriesAsc([...found.values()])
}
