/** Whoever can act in a workspace. A plugin acts through its hooks and has a name only. */
export type ActorType = 'member' | 'agent' | 'squad' | 'system' | 'plugin'

export interface ActorRef {
  type: ActorType
  id: string
}

/** Who can be the value of a custom property. */
export const ISSUE_PROPERTY_ACTOR_KINDS = ['member', 'agent', 'squad'] as const
export type IssuePropertyActorKind = (typeof ISSUE_PROPERTY_ACTOR_KINDS)[number]

/** An actor as the value of a custom property is stored: "member:…". */
export const formatActorRef = (kind: IssuePropertyActorKind, id: string): string => `${kind}:${id}`

export function parseActorRef(value: unknown): { kind: IssuePropertyActorKind; id: string } | null {
  if (typeof value !== 'string') return null
  const colon = value.indexOf(':')
  const kind = ISSUE_PROPERTY_ACTOR_KINDS.find((known) => known === value.slice(0, colon))
  const id = value.slice(colon + 1)
  return kind && id ? { kind, id } : null
}
