import { groupRows } from '../../lib/group-rows.ts'
import type { CommentReaction, TimelineEntry } from '../../types/comment.ts'
import type { IssueReaction } from '../../types/issue.ts'

interface PendingToggle<Reaction> {
  emoji: string
  /** The reaction to remove. Without it, one is added. */
  existing?: Reaction
}

/** Applies toggles that the server has not confirmed yet. */
export function withPendingToggles<Reaction extends CommentReaction | IssueReaction>(
  reactions: readonly Reaction[],
  toggles: readonly PendingToggle<Reaction>[],
  userId: string | undefined,
  place: Partial<Reaction>,
): Reaction[] {
  let shown = [...reactions]
  for (const { emoji, existing } of toggles) {
    if (existing) shown = shown.filter(({ id }) => id !== existing.id)
    else if (!findOwnReaction(shown, userId, emoji))
      shown.push({
        id: `optimistic-${emoji}`,
        actor_type: 'member',
        actor_id: userId ?? '',
        emoji,
        created_at: '',
        ...place,
      } as Reaction)
  }
  return shown
}

export const findOwnReaction = <Reaction extends CommentReaction | IssueReaction>(
  reactions: readonly Reaction[] | undefined,
  userId: string | undefined,
  emoji: string,
): Reaction | undefined =>
  reactions?.find((held) => held.actor_type === 'member' && held.actor_id === userId && held.emoji === emoji)

/** Entries without a pending toggle keep their identity. */
export function withPendingCommentToggles(
  timeline: TimelineEntry[],
  toggles: readonly (PendingToggle<CommentReaction> & { commentId: string })[],
  userId: string | undefined,
): TimelineEntry[] {
  if (toggles.length === 0) return timeline
  const byComment = groupRows(toggles, ({ commentId }) => commentId)
  return timeline.map((entry) => {
    const own = byComment.get(entry.id)
    if (!own) return entry
    const place = { comment_id: entry.id }
    return { ...entry, reactions: withPendingToggles(entry.reactions ?? [], own, userId, place) }
  })
}
