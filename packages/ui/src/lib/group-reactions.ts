import { isEmoji } from '@quorvel/core/lib/is-emoji.ts'

export interface Reaction {
  emoji: string
  actor_type: string
  actor_id: string
}

export interface ReactionGroup {
  emoji: string
  count: number
  actors: { type: string; id: string }[]
  /** Whether the current user has reacted with this emoji. */
  reacted: boolean
}

/** How many different emojis are shown. Other clients can send thousands, which would block the page. */
const MOST_EMOJIS = 100

/**
 * Groups reactions by emoji, in the order of each emoji's first reaction. Leaves out emojis after the first hundred, except those
 * of the current user.
 */
export function groupReactions(reactions: readonly Reaction[], currentUserId: string | undefined): ReactionGroup[] {
  const groups = new Map<string, ReactionGroup>()
  for (const { emoji, actor_type: type, actor_id: id } of reactions) {
    if (!isEmoji(emoji)) continue
    const group = groups.get(emoji) ?? { emoji, count: 0, actors: [], reacted: false }
    groups.set(emoji, group)
    group.count += 1
    group.actors.push({ type, id })
    // Checks the type too, because an agent can have the same id as a person.
    group.reacted ||= type === 'member' && id === currentUserId
  }
  return [...groups.values()].filter(({ reacted }, index) => reacted || index < MOST_EMOJIS)
}
