/** The types of actors in a workspace. A plugin acts through its hooks and only has a name. */
export type ActorType = 'member' | 'agent' | 'squad' | 'system' | 'plugin'

export interface ActorRef {
  type: ActorType
  id: string
}

/** The types of actors that a custom property can contain. */
export const ISSUE_PROPERTY_ACTOR_KINDS = ['member', 'agent', 'squad'] as const
export type IssuePropertyActorKind = (typeof ISSUE_PROPERTY_ACTOR_KINDS)[number]

/** The stored format of an actor in a custom property, such as "member:…". */
export const formatActorRef = (kind: IssuePropertyActorKind, id: string): string => `${kind}:${id}`

export function parseActorRef(value: unknown): { kind: IssuePropertyActorKind; id: string } | null {
  if (typeof value !== 'string') return null
  const kind = ISSUE_PROPERTY_ACTOR_KINDS.find((known) => value.startsWith(`${known}:`))
  const id = value.slice(value.indexOf(':') + 1)
  return kind && id ? { kind, id } : null
}
