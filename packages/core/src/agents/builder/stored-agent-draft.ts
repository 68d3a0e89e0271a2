import { isRecord } from '../../lib/is-record.ts'
import type { AgentStarter } from '../../types/agent.ts'
import { type AgentDraft, EMPTY_AGENT_DRAFT } from './agent-draft.ts'

/**
 * The stored form of a draft: on the server for a conversation with the assistant, on this device for the manual form.
 * It has no runtime, because the server may have changed that since.
 */
export interface StoredAgentDraft {
  name: string
  description: string
  instructions: string
  conversation_starters?: AgentStarter[]
  avatar_url: string | null
  model: string
  thinking_level: string
  service_tier: string
  qoder_agent_id?: string
  skill_ids?: string[]
  member_ids?: string[]
  team_ids?: string[]
  permission_scope: AgentDraft['permissionScope']
  /** The message whose proposal was applied last, so that it isn't applied again over later edits. */
  applied_message_id: string | null
  /** The message whose restored proposal the person has dismissed. */
  dismissed_message_id?: string
}

export const toStoredAgentDraft = (
  draft: AgentDraft,
  appliedMessageId: string | null,
  dismissedMessageId?: string | null,
): StoredAgentDraft => ({
  name: draft.name,
  description: draft.description,
  instructions: draft.instructions,
  conversation_starters: draft.conversationStarters,
  avatar_url: draft.avatarUrl,
  model: draft.model,
  thinking_level: draft.thinkingLevel,
  service_tier: draft.serviceTier,
  qoder_agent_id: draft.qoderAgentId,
  skill_ids: [...draft.skillIds],
  member_ids: [...draft.memberIds],
  team_ids: [...draft.teamIds],
  permission_scope: draft.permissionScope,
  applied_message_id: appliedMessageId,
  ...(dismissedMessageId && { dismissed_message_id: dismissedMessageId }),
})

export const fromStoredAgentDraft = (stored: StoredAgentDraft, runtimeId: string): AgentDraft => ({
  ...EMPTY_AGENT_DRAFT,
  name: stored.name,
  description: stored.description,
  instructions: stored.instructions,
  conversationStarters: stored.conversation_starters ?? [],
  avatarUrl: stored.avatar_url,
  runtimeId,
  qoderAgentId: stored.qoder_agent_id ?? '',
  model: stored.model,
  thinkingLevel: stored.thinking_level,
  serviceTier: stored.service_tier,
  skillIds: new Set(stored.skill_ids),
  permissionScope: stored.permission_scope,
  memberIds: new Set(stored.member_ids),
  teamIds: new Set(stored.team_ids),
})

const textIn = (stored: Record<string, unknown>, field: keyof StoredAgentDraft) => {
  const value = stored[field]
  return typeof value === 'string' ? value : ''
}
const idsIn = (stored: Record<string, unknown>, field: keyof StoredAgentDraft) => {
  const value = stored[field]
  return Array.isArray(value) ? value.filter((id: unknown): id is string => typeof id === 'string') : []
}

/** A draft as storage or the server has it. Missing fields are empty. Undefined if nothing was stored. */
export function readStoredAgentDraft(stored: unknown): StoredAgentDraft | undefined {
  if (!isRecord(stored) || Object.keys(stored).length === 0) return undefined
  const starters: unknown[] = Array.isArray(stored['conversation_starters']) ? stored['conversation_starters'] : []
  const scope = stored['permission_scope']
  const dismissed = textIn(stored, 'dismissed_message_id')
  return {
    name: textIn(stored, 'name'),
    description: textIn(stored, 'description'),
    instructions: textIn(stored, 'instructions'),
    conversation_starters: starters.flatMap((starter) =>
      isRecord(starter) && typeof starter['label'] === 'string' && typeof starter['prompt'] === 'string'
        ? { label: starter['label'], prompt: starter['prompt'] }
        : [],
    ),
    avatar_url: textIn(stored, 'avatar_url') || null,
    model: textIn(stored, 'model'),
    thinking_level: textIn(stored, 'thinking_level'),
    service_tier: textIn(stored, 'service_tier'),
    qoder_agent_id: textIn(stored, 'qoder_agent_id'),
    skill_ids: idsIn(stored, 'skill_ids'),
    member_ids: idsIn(stored, 'member_ids'),
    team_ids: idsIn(stored, 'team_ids'),
    permission_scope: scope === 'workspace' || scope === 'members' ? scope : 'private',
    applied_message_id: textIn(stored, 'applied_message_id') || null,
    ...(dismissed && { dismissed_message_id: dismissed }),
  }
}

/** Compares the drafts in the form in which they are sent. */
export const storedAgentDraftsEqual = (left: StoredAgentDraft, right: StoredAgentDraft): boolean =>
  JSON.stringify(left) === JSON.stringify(right)
