/*
 * Applies the assistant's proposal to the form's draft, field by field. The payload is untrusted
 * JSON, so a value of the wrong kind leaves the current one in place, and ids are filtered by the
 * sets that the caller passes. The result is a new draft, and `current` isn't modified.
 */
import type { AgentStarter } from '../../types/agent.ts'
import { CONVERSATION_STARTER_LIMITS } from '../conversation-starters.ts'
import type { BuilderDraftPayload } from './draft-block.ts'

/** The form fields that a proposal can change. */
export interface BuilderDraft {
  name: string
  description: string
  instructions: string
  conversationStarters: AgentStarter[]
  model: string
  thinkingLevel: string
  serviceTier: string
  skillIds: ReadonlySet<string>
  permissionScope: 'workspace' | 'members' | 'private'
  memberIds: ReadonlySet<string>
}

/**
 * Typed as a list of unknown so that `includes` accepts any value, while `satisfies` still checks
 * the spelling of the scopes.
 */
const scopes: readonly unknown[] = ['workspace', 'members', 'private'] satisfies BuilderDraft['permissionScope'][]
const isScope = (value: unknown): value is BuilderDraft['permissionScope'] => scopes.includes(value)

/**
 * An empty string is a valid proposal and clears the field.
 */
const textOr = (value: unknown, current: string) => (typeof value === 'string' ? value : current)

/**
 * A list replaces the current ids instead of adding to them: `['s2', 'x', 3]` leaves 's2', and an
 * empty list clears the choice. The cast is harmless, as a number is never found in a set of
 * strings.
 */
const knownIds = (value: unknown, valid: ReadonlySet<string>, current: ReadonlySet<string>): ReadonlySet<string> =>
  Array.isArray(value) ? new Set(value.filter((id): id is string => valid.has(id as string))) : current

/**
 * Array.from splits by code point, so an emoji made of a surrogate pair isn't cut in half.
 */
const truncate = (text: string, length: number) => Array.from(text.trim()).slice(0, length).join('')

function readStarters(value: unknown, current: AgentStarter[]): AgentStarter[] {
  if (!Array.isArray(value)) return current
  const { count, label: labelLength, prompt: promptLength } = CONVERSATION_STARTER_LIMITS
  // Cutting comes before filtering, so a blank entry uses up a place.
  return value.slice(0, count).flatMap((entry: unknown) => {
    // A null entry would make the destructuring throw.
    const { label, prompt } = (entry ?? {}) as Record<string, unknown>
    if (typeof label !== 'string' || typeof prompt !== 'string' || !label.trim() || !prompt.trim()) return []
    return { label: truncate(label, labelLength), prompt: truncate(prompt, promptLength) }
  })
}

/**
 * Merges a proposal into the draft. Skills, members and models that the workspace or runtime doesn't offer are ignored.
 */
export function mergeBuilderDraft<Draft extends BuilderDraft>(
  current: Draft,
  payload: BuilderDraftPayload,
  validSkillIds: ReadonlySet<string>,
  validMemberIds: ReadonlySet<string>,
  /** Null while the runtime's models are unknown. */
  validModelIds: ReadonlySet<string> | null,
): Draft {
  const { model: proposed } = payload
  // The empty id stands for the runtime's own model. It too needs a known, non-empty list of
  // models.
  const isOffered = (id: string) => Boolean(validModelIds?.size) && (id === '' || validModelIds?.has(id) === true)
  const model = typeof proposed === 'string' && isOffered(proposed) ? proposed : current.model
  // Settled before the members, because a proposal without a scope is judged by the current one.
  // Any scope but 'members' empties the member ids.
  const permissionScope = isScope(payload.permission_scope) ? payload.permission_scope : current.permissionScope
  // The spread keeps fields of a larger `Draft` that a proposal can't contain, such as team ids.
  return {
    ...current,
    name: textOr(payload.name, current.name),
    description: textOr(payload.description, current.description),
    instructions: textOr(payload.instructions, current.instructions),
    conversationStarters: readStarters(payload.conversation_starters, current.conversationStarters),
    model,
    // Thinking level and service tier belong to the previous model.
    ...(model !== current.model && { thinkingLevel: '', serviceTier: '' }),
    skillIds: knownIds(payload.skill_ids, validSkillIds, current.skillIds),
    permissionScope,
    memberIds:
      permissionScope === 'members' ? knownIds(payload.member_ids, validMemberIds, current.memberIds) : new Set(),
  }
}
