import type { AgentRuntime } from '../../types/runtime.ts'
import type { Member } from '../../types/workspace.ts'
import type { RuntimeModel } from '../../runtimes/runtime-models.ts'
import { changedFields } from '../../lib/changed-fields.ts'
import { isRecord, recordOf } from '../../lib/is-record.ts'
import { omit } from '../../lib/omit.ts'
import type { BuilderDraftPayload } from './draft-block.ts'
import type { BuilderDraft } from './merge-draft.ts'

/** Tells the assistant that the message comes from the form, and the page that it must decode the message. */
const BUILDER_INPUT_PREFIX = '[agent-builder-input]\n'

interface OfferedSkill {
  id: string
  name: string
  description?: string
}

/** The form's fields, named as in the assistant's proposals. */
const formFields = (draft: BuilderDraft) => ({
  name: draft.name,
  description: draft.description,
  instructions: draft.instructions,
  conversation_starters: draft.conversationStarters.map(({ label, prompt }) => ({ label, prompt })),
  model: draft.model,
  skill_ids: [...draft.skillIds],
  permission_scope: draft.permissionScope,
  member_ids: [...draft.memberIds],
})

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
    current_draft: formFields(draft),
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
 * Returns the fields of a proposal that the assistant has changed. Fields that the person has changed since they sent the
 * message are left out, and so are those that only repeat the form.
 */
export function proposedChanges(
  proposal: BuilderDraftPayload,
  sentMessage: string,
  draft: BuilderDraft,
): BuilderDraftPayload {
  const { current_draft: sent } = readBuilderInput(sentMessage)
  if (!isRecord(sent)) return proposal
  const typed = Object.keys(changedFields(sent, formFields(draft))) as (keyof BuilderDraftPayload)[]
  return omit(changedFields(sent, proposal), typed)
}
