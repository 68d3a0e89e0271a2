import { type ActorRef, ISSUE_PROPERTY_ACTOR_KINDS, parseActorRef } from '../../types/actor.ts'

/** Types of actors by which issues can be filtered. */
export const ACTOR_TYPES = ISSUE_PROPERTY_ACTOR_KINDS

/** An actor as the value of a condition, such as "member:…". */
export const actorValue = ({ type, id }: ActorRef): string => `${type}:${id}`

export function parseActorValue(value: unknown): ActorRef | null {
  const parsed = parseActorRef(value)
  return parsed && { type: parsed.kind, id: parsed.id }
}

/** A stable key for an actor, for comparing selections. */
export const actorFilterKey = actorValue

export const isSameActor = (one: ActorRef | null | undefined, other: ActorRef | null | undefined): boolean =>
  one?.type === other?.type && one?.id === other?.id
