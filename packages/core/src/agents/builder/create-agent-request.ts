/*
 * Turns the draft of the form into the body of the request that creates an agent. The draft first
 * loses what the runtime's provider doesn't support, then its texts are trimmed, its sets become
 * lists, and its access choice becomes a permission mode with targets. Nothing is validated here
 * except the task limit of a copied agent.
 */
import { QODER_PROVIDER } from '../../runtimes/machine-locator.ts'
import type { Agent, AgentStarter, InvocationTarget } from '../../types/agent.ts'
import type { AgentDraft } from './agent-draft.ts'

/**
 * Ids count for the 'members' scope alone, where members come before teams. With that scope and no
 * ids the list is empty, a state that `isDraftReady` rejects.
 */
export function buildInvocationTargets({
  permissionScope,
  memberIds,
  teamIds,
}: Pick<AgentDraft, 'permissionScope' | 'memberIds' | 'teamIds'>): InvocationTarget[] {
  if (permissionScope === 'private') return []
  if (permissionScope === 'workspace') return [{ target_type: 'workspace' }]
  return [
    ...Array.from(memberIds, (target_id) => ({ target_type: 'member' as const, target_id })),
    ...Array.from(teamIds, (target_id) => ({ target_type: 'team' as const, target_id })),
  ]
}

interface CreateAgentOptions {
  draft: AgentDraft
  runtimeId: string
  /** The provider of the chosen runtime, if known. */
  runtimeProvider?: string
  template?: string
  /** The agent that is being copied. */
  duplicateSource?: Pick<Agent, 'custom_args' | 'max_concurrent_tasks'>
}

/** The body of `createAgent`. */
export interface CreateAgentRequest {
  name: string
  description: string
  instructions?: string
  conversation_starters?: AgentStarter[]
  avatar_url?: string
  runtime_id: string
  runtime_config?: { qoder_agent_id: string }
  model?: string
  thinking_level?: string
  service_tier?: string
  /**
   * 'public_to' covers both the workspace and the members scope. The targets tell them apart.
   */
  permission_mode: 'private' | 'public_to'
  invocation_targets: InvocationTarget[]
  skill_ids: string[]
  template?: string
  custom_args?: string[]
  max_concurrent_tasks?: number
}

/** Leaves out fields that the chosen runtime doesn't support. The form keeps them. */
function forProvider(draft: AgentDraft, provider: string | undefined): AgentDraft {
  // With an unknown provider both the model settings and the hosted agent stay in the request, if
  // they are filled.
  if (!provider) return draft
  if (provider !== QODER_PROVIDER) return { ...draft, qoderAgentId: '' }
  return { ...draft, model: '', thinkingLevel: '', serviceTier: '', skillIds: new Set() }
}

/**
 * A missing limit counts as 0 and fails. 1 and 50 pass, while 51 and 2.5 are left out of the
 * request.
 */
const isTaskLimit = (limit = 0) => Number.isInteger(limit) && limit >= 1 && limit <= 50

/** Empty choices are omitted, so that the runtime uses its defaults. */
export function buildCreateAgentRequest(options: CreateAgentOptions): CreateAgentRequest {
  const { runtimeId, runtimeProvider, template, duplicateSource } = options
  const draft = forProvider(options.draft, runtimeProvider)
  // Returns an object to spread: ' high ' becomes `{ thinking_level: 'high' }`, and a text of
  // spaces becomes `{}`, so the key is absent rather than empty.
  const filled = <Field extends string>(field: Field, text: string) =>
    (text.trim() ? { [field]: text.trim() } : {}) as { [Key in Field]?: string }
  // These two values have no field in the form, so a copy takes them directly from its source.
  const { custom_args: customArgs, max_concurrent_tasks: taskLimit } = duplicateSource ?? {}

  // Spreading false, 0, null or an empty string adds no key, which is why the conditions below can
  // stand in front of their objects. Name and description are sent even when they are empty.
  return {
    name: draft.name.trim(),
    description: draft.description.trim(),
    ...filled('instructions', draft.instructions),
    ...(draft.conversationStarters.length > 0 && {
      conversation_starters: draft.conversationStarters.map(({ label, prompt }) => ({
        label: label.trim(),
        prompt: prompt.trim(),
      })),
    }),
    ...(draft.avatarUrl && { avatar_url: draft.avatarUrl }),
    runtime_id: runtimeId,
    ...(draft.qoderAgentId && { runtime_config: { qoder_agent_id: draft.qoderAgentId } }),
    ...filled('model', draft.model),
    ...filled('thinking_level', draft.thinkingLevel),
    ...filled('service_tier', draft.serviceTier),
    permission_mode: draft.permissionScope === 'private' ? 'private' : 'public_to',
    invocation_targets: buildInvocationTargets(draft),
    skill_ids: [...draft.skillIds],
    ...(template !== undefined && { template }),
    ...(customArgs?.length && runtimeProvider !== QODER_PROVIDER && { custom_args: customArgs }),
    ...(isTaskLimit(taskLimit) && { max_concurrent_tasks: taskLimit }),
  }
}
