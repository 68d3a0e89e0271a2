/*
 * Builds the prefilled form for a copy of an agent. Access is derived from the original's
 * permission mode and targets, and the runtime is kept if it is still listed and the person may
 * use it. Otherwise the fallback runtime is set and the choices tied to the old one stay empty.
 */
import { isRuntimeUsableForUser } from '../../runtimes/runtime-access.ts'
import type { Agent } from '../../types/agent.ts'
import type { AgentRuntime } from '../../types/runtime.ts'
import { type AgentDraft, EMPTY_AGENT_DRAFT } from './agent-draft.ts'
import { qoderAgentId } from './qoder-config.ts'

type Access = Pick<AgentDraft, 'permissionScope' | 'memberIds' | 'teamIds'>

/** A copy can be used by the same people as the original. */
export function deriveDuplicateAccess({
  permission_mode,
  invocation_targets: targets = [],
}: Pick<Agent, 'permission_mode' | 'invocation_targets'>): Access {
  // Targets without an id are skipped, and the set removes duplicates.
  const idsOf = (type: 'member' | 'team') =>
    new Set(targets.flatMap(({ target_type, target_id }) => (target_type === type && target_id ? target_id : [])))
  const open = (permissionScope: Access['permissionScope']): Access => ({
    permissionScope,
    memberIds: new Set(),
    teamIds: new Set(),
  })
  // The mode decides first: targets of an agent that isn't 'public_to' are ignored.
  if (permission_mode !== 'public_to') return open('private')
  // One workspace target outweighs any member or team targets beside it, whose ids are then
  // dropped.
  if (targets.some(({ target_type }) => target_type === 'workspace')) return open('workspace')
  const [memberIds, teamIds] = [idsOf('member'), idsOf('team')]
  // A 'public_to' agent without usable targets becomes a private copy, since the 'members' scope
  // needs at least one id.
  return memberIds.size + teamIds.size > 0 ? { permissionScope: 'members', memberIds, teamIds } : open('private')
}

interface DuplicateOptions {
  /** All runtimes of the workspace. */
  runtimes: readonly AgentRuntime[]
  currentUserId: string | null
  /** Used when the person can't use the original agent's runtime. */
  fallbackRuntimeId: string
  nameSuffix: string
}

/**
 * Prefills the form from an existing agent. Runtime-specific choices are copied only if the copy stays on the same
 * runtime.
 */
export function buildDuplicateDraft(
  source: Agent,
  { runtimes, currentUserId, fallbackRuntimeId, nameSuffix }: DuplicateOptions,
): AgentDraft {
  const runtime = runtimes.find(({ id }) => id === source.runtime_id)
  const isKept = runtime !== undefined && isRuntimeUsableForUser(runtime, currentUserId)
  // The order matters: the empty draft comes first and supplies the blank model, settings and
  // hosted agent that remain when `isKept` is false.
  return {
    ...EMPTY_AGENT_DRAFT,
    name: source.name + nameSuffix,
    description: source.description ?? '',
    instructions: source.instructions ?? '',
    conversationStarters: (source.conversation_starters ?? []).map(({ label, prompt }) => ({ label, prompt })),
    avatarUrl: source.avatar_url ?? null,
    skillIds: new Set(source.skills?.map(({ id }) => id)),
    ...deriveDuplicateAccess(source),
    runtimeId: isKept ? runtime.id : fallbackRuntimeId,
    ...(isKept && {
      qoderAgentId: qoderAgentId(source.runtime_config),
      model: source.model ?? '',
      thinkingLevel: source.thinking_level ?? '',
      serviceTier: source.service_tier ?? '',
    }),
  }
}
