export interface Reaction {
  emoji: string
  actor_type: string
  actor_id: string
}

export interface ReactionGroup {
  emoji: string
  count: number
  actors: { type: string; id: string }[]
  /** Whether the current user is one of them. */
  reacted: boolean
}

/** In the order in which each emoji first came. */
export function groupReactions(reactions: readonly Reaction[], currentUserId: string | undefined): ReactionGroup[] {
  const groups = new Map<string, ReactionGroup>()
  for (const { emoji, actor_type: type, actor_id: id } of reactions) {
    const group = groups.get(emoji) ?? { emoji, count: 0, actors: [], reacted: false }
    groups.set(emoji, group)
    group.count += 1
    group.actors.push({ type, id })
    // An agent may have the same id as a person.
    group.reacted ||= type === 'member' && id === currentUserId
  }
  return [...groups.values()]
}
