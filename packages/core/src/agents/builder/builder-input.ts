import type { AgentRuntime } from '../../types/runtime.ts'
import type { Member } from '../../types/workspace.ts'
import type { RuntimeModel } from '../../runtimes/runtime-models.ts'
import { changedFields } from '../../lib/changed-fields.ts'
import { recordOf } from '../../lib/is-record.ts'
import type { BuilderDraftPayload } from './draft-block.ts'
import type { BuilderDraft } from './merge-draft.ts'

/** Tells the assistant that the message comes from the form, and the page that it must decode the message. */
const BUILDER_INPUT_PREFIX = '[agent-builder-input]\n'

interface OfferedSkill {
  id: string
  name: string
  description?: string
}

/** Encodes the person's message together with the form's state and all options that the assistant may choose from. */
export function encodeBuilderInput(
  request: string,
  draft: BuilderDraft,
  skills: readonly OfferedSkill[],
  members: readonly Pick<Member, 'user_id' | 'name'>[],
  runtime: Pick<AgentRuntime, 'id' | 'name' | 'provider'> | null,
  /** Null while the runtime's models are unknown. */
  models: readonly Pick<RuntimeModel, 'id' | 'label' | 'provider'>[] | null,
): string {
  const input = {
    user_request: request,
    current_draft: {
      name: draft.name,
      description: draft.description,
      instructions: draft.instructions,
      conversation_starters: draft.conversationStarters.map(({ label, prompt }) => ({ label, prompt })),
      model: draft.model,
      skill_ids: [...draft.skillIds],
      permission_scope: draft.permissionScope,
      member_ids: [...draft.memberIds],
    },
    selected_runtime: runtime && { id: runtime.id, name: runtime.name, provider: runtime.provider },
    available_runtime_models: models && models.map(({ id, label, provider }) => ({ id, label, provider })),
    available_workspace_skills: skills.map(({ id, name, description }) => ({ id, name, description })),
    available_workspace_members: members.map(({ user_id, name }) => ({ id: user_id, name })),
  }
  return BUILDER_INPUT_PREFIX + JSON.stringify(input, null, 2)
}

function readBuilderInput(content: string): Record<string, unknown> {
  if (!content.startsWith(BUILDER_INPUT_PREFIX)) return {}
  try {
    return recordOf(JSON.parse(content.slice(BUILDER_INPUT_PREFIX.length)))
  } catch {
    return {}
  }
}

/** Returns the text that the person typed. Messages without the form's data are returned unchanged. */
export function decodeBuilderInput(content: string): string {
  const { user_request } = readBuilderInput(content)
  return typeof user_request === 'string' ? user_request : content
}

/**
 * Returns the fields of a proposal that differ from the form sent with the person's message. The other fields only
 * repeat the form, and would undo what the person has changed since.
 */
export const proposedChanges = (proposal: BuilderDraftPayload, sentMessage: string): BuilderDraftPayload =>
  changedFields(recordOf(readBuilderInput(sentMessage)['current_draft']), proposal)
