/*
 * Derives from the comments' resolved_at fields whether a thread is resolved and by which comment,
 * and lists who took part in a thread. Nothing is stored, so results follow the entries passed in.
 */
import type { TimelineEntry } from '../../types/comment.ts'
import { isDeletedComment } from '../mutations/comment-threads.ts'
import { collectThreadReplies, repliesByParent } from './timeline-entries.ts'

/**
 * Which comment resolved a thread. A resolved root folds the whole thread; a resolving reply folds only the other
 * replies.
 */
export type ThreadResolution = { kind: 'none' } | { kind: 'root' } | { kind: 'reply'; resolutionId: string }

/**
 * The root takes precedence over any reply. Among replies the latest resolved_at wins: of two
 * resolved at 09:00 and 10:00 on one day, the second counts. With equal times, the one earlier in
 * the list stays.
 */
export function deriveThreadResolution(root: TimelineEntry, replies: readonly TimelineEntry[]): ThreadResolution {
  if (root.resolved_at) return { kind: 'root' }
  let last: TimelineEntry | undefined
  for (const reply of replies) if (reply.resolved_at && (!last || reply.resolved_at > last.resolved_at!)) last = reply
  return last ? { kind: 'reply', resolutionId: last.id } : { kind: 'none' }
}

export function resolvedThreadRootIds(entries: readonly TimelineEntry[]): string[] {
  const replies = repliesByParent(entries)
  return entries
    .filter(({ type, parent_id }) => type === 'comment' && !parent_id)
    .filter((root) => deriveThreadResolution(root, collectThreadReplies(root.id, replies)).kind !== 'none')
    .map(({ id }) => id)
}

/**
 * Includes the type, so that a member and an agent with the same id stay two authors.
 */
const actorOf = ({ actor_type, actor_id }: TimelineEntry) => `${actor_type}:${actor_id}`

/** The first comment of each author, without deleted ones. */
export function distinctAuthors(entries: readonly TimelineEntry[]): TimelineEntry[] {
  const authors = new Map<string, TimelineEntry>()
  for (const entry of entries)
    if (!isDeletedComment(entry) && !authors.has(actorOf(entry))) authors.set(actorOf(entry), entry)
  return [...authors.values()]
}

/**
 * The root goes first, so its author leads the list unless the root is deleted.
 */
export const collectThreadParticipants = (root: TimelineEntry, replies: readonly TimelineEntry[]): TimelineEntry[] =>
  distinctAuthors([root, ...replies]).filter(({ actor_type: type }) => type === 'member' || type === 'agent')
