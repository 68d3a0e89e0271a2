import type { QueryClient } from '@tanstack/react-query'
import { readEntry, refresh, writeEntry } from '../../cache/entries.ts'
import type { Comment, CommentReaction, TimelineEntry } from '../../types/comment.ts'
import { issueKeys } from '../keys.ts'
import { applyCommentDeletion, removeCommentSubtree, sortTimelineEntriesAsc } from '../mutations/comment-threads.ts'
import { commentToTimelineEntry, replaceEntry } from './timeline-entries.ts'

type Timeline = TimelineEntry[]

/**
 * Adds an entry to the cached timeline, unless it is already there: the realtime event and the response to the author's
 * request arrive in any order.
 */
export function insertTimelineEntry(cache: QueryClient, issueId: string, entry: TimelineEntry): void {
  const key = issueKeys.timeline(issueId)
  const isFirstRead = readEntry(cache, key) === undefined
  writeEntry<Timeline>(cache, key, (entries = []) =>
    entries.some(({ id }) => id === entry.id) ? entries : sortTimelineEntriesAsc([...entries, entry]),
  )
  // The cache now holds this one entry only, so the rest must be fetched.
  if (isFirstRead) refresh(cache, key, { exact: true })
}

/**
 * Removes a comment from the timeline, and from separately fetched threads, which are merged into the timeline and
 * would restore it.
 */
export function deleteTimelineComment(
  cache: QueryClient,
  issueId: string,
  commentId: string,
  keepsReplies: boolean,
): void {
  const deletedAt = new Date().toISOString()
  const withoutComment = (entries: Timeline) =>
    keepsReplies ? applyCommentDeletion(entries, commentId, deletedAt) : removeCommentSubtree(entries, commentId)
  const key = issueKeys.timeline(issueId)
  writeEntry<Timeline>(cache, key, (entries) => entries && withoutComment(entries))
  for (const { queryKey } of cache.getQueryCache().findAll({ queryKey: [...key, 'thread'] }))
    writeEntry<Comment[]>(cache, queryKey, (comments) => {
      if (!comments?.some(({ id }) => id === commentId)) return comments
      const left = new Map(withoutComment(comments.map(commentToTimelineEntry)).map((entry) => [entry.id, entry]))
      return comments.flatMap((comment) => {
        const entry = left.get(comment.id)
        if (!entry) return []
        const { content = '', attachments, reactions, resolved_at, deleted_at } = entry
        return deleted_at === comment.deleted_at
          ? comment
          : { ...comment, content, attachments, reactions, resolved_at, deleted_at }
      })
    })
}

/** Changes a cached entry. `change` returns the entry itself to keep it, or undefined to refetch the timeline. */
function changeEntry(
  cache: QueryClient,
  issueId: string,
  entryId: string,
  change: (held: TimelineEntry) => TimelineEntry | undefined,
): void {
  const key = issueKeys.timeline(issueId)
  const entries = readEntry(cache, key) as Timeline | undefined
  const at = entries?.findIndex(({ id }) => id === entryId) ?? -1
  const held = entries?.[at]
  if (!entries || !held) return
  const next = change(held)
  if (next === undefined) refresh(cache, key)
  else if (next !== held) writeEntry<Timeline>(cache, key, entries.with(at, next))
}

/**
 * Whether a copy of a comment is newer than the cached one. With equal revisions the cached copy stays, because it may
 * include an optimistic change.
 */
export const acceptsCommentRevision = (held: Pick<TimelineEntry, 'revision'>, next: Pick<Comment, 'revision'>) =>
  held.revision === undefined || (next.revision !== undefined && next.revision > held.revision)

/** Applies the server's copy of a comment to the cached timeline. */
export const applyCommentSnapshot = (cache: QueryClient, issueId: string, comment: Comment): void =>
  changeEntry(cache, issueId, comment.id, (held) => {
    if (held.revision !== undefined && comment.revision === undefined) return undefined
    return acceptsCommentRevision(held, comment) ? replaceEntry(held, comment) : held
  })

export interface ReactionChange {
  commentId: string
  /** The comment's revision after the change. Older servers omit it. */
  revision: number | undefined
  added?: CommentReaction
  removed?: Pick<CommentReaction, 'emoji' | 'actor_type' | 'actor_id'>
}

export const applyCommentReaction = (
  cache: QueryClient,
  issueId: string,
  { commentId, revision, added, removed }: ReactionChange,
): void =>
  changeEntry(cache, issueId, commentId, (held) => {
    if (held.revision !== undefined) {
      if (revision === undefined) return undefined
      if (revision < held.revision) return held
    }
    const next = withReactionChange(held, { added, removed })
    return next === held || revision === undefined ? next : { ...next, revision }
  })

/**
 * Applies the response to the user's own reaction. It lacks the comment's revision, so the timeline must be refetched
 * as well.
 */
export const applyOwnCommentReaction = (
  cache: QueryClient,
  issueId: string,
  { commentId, ...change }: Omit<ReactionChange, 'revision'>,
): void => changeEntry(cache, issueId, commentId, (held) => withReactionChange(held, change))

function withReactionChange(
  held: TimelineEntry,
  { added, removed }: Pick<ReactionChange, 'added' | 'removed'>,
): TimelineEntry {
  const reactions = held.reactions ?? []
  if (added) return reactions.some(({ id }) => id === added.id) ? held : { ...held, reactions: [...reactions, added] }
  const isRemoved = ({ emoji, actor_type, actor_id }: CommentReaction) =>
    removed?.emoji === emoji && removed.actor_type === actor_type && removed.actor_id === actor_id
  return { ...held, reactions: reactions.filter((reaction) => !isRemoved(reaction)) }
}
