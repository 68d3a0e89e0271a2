import type { AgentStarter } from '../../types/agent.ts'
import { type AgentDraft, EMPTY_AGENT_DRAFT } from './agent-draft.ts'

/**
 * The form as it is kept: by the server for a conversation with the assistant, on this device for a form filled in by hand. Without the
 * runtime, which the server may have changed meanwhile.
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
  /** The assistant's proposal that was taken over last, so that it is never laid over later edits. */
  applied_message_id: string | null
  /** A proposal that was found again and not wanted. */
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
