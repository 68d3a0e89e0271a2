import { type ActorRef, ISSUE_PROPERTY_ACTOR_KINDS, parseActorRef } from '../../types/actor.ts'

/** Whoever an issue can be filtered by. */
export const ACTOR_TYPES = ISSUE_PROPERTY_ACTOR_KINDS

/** An actor as the value of a condition: "member:…". */
export const actorValue = ({ type, id }: ActorRef): string => `${type}:${id}`

export function parseActorValue(value: unknown): ActorRef | null {
  const parsed = parseActorRef(value)
  return parsed && { type: parsed.kind, id: parsed.id }
}

/** The same for the same actor, so that selections can be compared as sets. */
export const actorFilterKey = actorValue

export const isSameActor = (one: ActorRef, other: ActorRef): boolean => one.type === other.type && one.id === other.id
