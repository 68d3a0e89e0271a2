import { QODER_PROVIDER } from '../../runtimes/machine-locator.ts'
import type { AgentRuntime } from '../../types/runtime.ts'
import { isStarterValid } from '../conversation-starters.ts'
import { isAgentDescriptionWithinLimit } from '../description-length.ts'
import type { AgentDraft } from './agent-draft.ts'

/** Clears the model, its settings and the hosted agent, because they exist on one runtime only. */
export const applyDraftRuntimeChange = (draft: AgentDraft, runtimeId: string): AgentDraft =>
  runtimeId === draft.runtimeId
    ? draft
    : { ...draft, runtimeId, qoderAgentId: '', model: '', thinkingLevel: '', serviceTier: '' }

export const applyDraftModelChange = (draft: AgentDraft, model: string): AgentDraft =>
  model === draft.model ? draft : { ...draft, model, thinkingLevel: '', serviceTier: '' }

/** Whether an agent can be created from the draft. The name is checked where it is typed. */
export function isDraftReady(draft: AgentDraft, usableRuntime: Pick<AgentRuntime, 'provider'> | undefined): boolean {
  if (!usableRuntime) return false
  if (usableRuntime.provider === QODER_PROVIDER && !draft.qoderAgentId) return false
  const isAccessComplete = draft.permissionScope !== 'members' || draft.memberIds.size + draft.teamIds.size > 0
  return (
    isAccessComplete &&
    isAgentDescriptionWithinLimit(draft.description) &&
    draft.conversationStarters.every(isStarterValid)
  )
}

/** Drops skills that were deleted meanwhile. Returns the same draft if there are none. */
export function pruneDraftSkills(draft: AgentDraft, skills: readonly { id: string }[]): AgentDraft {
  const known = new Set(skills.map(({ id }) => id))
  const kept = [...draft.skillIds].filter((id) => known.has(id))
  return kept.length === draft.skillIds.size ? draft : { ...draft, skillIds: new Set(kept) }
}
