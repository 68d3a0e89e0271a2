import type { AgentDraft } from '@quorvel/core/agents/builder/agent-draft.ts'
import { applyDraftRuntimeChange } from '@quorvel/core/agents/builder/draft-changes.ts'
import { buildDuplicateDraft } from '@quorvel/core/agents/builder/duplicate-agent.ts'
import {
  manualDraftOwner,
  readManualDraftEntry,
  useManualAgentDraftStore,
} from '@quorvel/core/agents/builder/manual-draft-store.ts'
import { fromStoredAgentDraft, toStoredAgentDraft } from '@quorvel/core/agents/builder/stored-agent-draft.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { useEffect, useState } from 'react'

type DuplicateSeedOptions = Parameters<typeof buildDuplicateDraft>[1] & {
  /** The agent to copy. Undefined while it is loading. */
  source: Agent | undefined
  runtimesSettled: boolean
  /** Called with the copy. `runtimeReset` is true if the copy can't use the agent's runtime. */
  onSeed: (draft: AgentDraft, runtimeReset: boolean) => void
}

/** Fills in the form once with a copy of an agent. Returns true after that. */
export function useDuplicateDraftSeed({ source, runtimesSettled, onSeed, ...options }: DuplicateSeedOptions): boolean {
  const [isSeeded, setSeeded] = useState(false)
  if (!isSeeded && source && runtimesSettled) {
    const draft = buildDuplicateDraft(source, options)
    setSeeded(true)
    onSeed(draft, Boolean(source.runtime_id) && draft.runtimeId !== source.runtime_id)
  }
  return isSeeded
}

interface ManualDraftSyncOptions {
  duplicateId: string | null
  draft: AgentDraft
  setDraft: (draft: AgentDraft) => void
  /** True when the form contains its initial values, which the stored draft may replace. */
  ready: boolean
  /** Whether the person has changed the form. */
  isEdited: boolean
  /** The runtime that was selected in the previous step. It replaces the one in the stored draft. */
  runtimeId: string | null
}

/**
 * Saves the form on this device once the person has changed it. Before that, it would overwrite the stored draft, and an
 * unchanged copy of an agent would count as unsent text.
 */
export function useManualDraftSync({
  duplicateId,
  draft,
  setDraft,
  ready,
  isEdited,
  runtimeId,
}: ManualDraftSyncOptions): void {
  const owner = manualDraftOwner(duplicateId)
  const [isRestored, setRestored] = useState(false)
  if (ready && !isRestored) {
    setRestored(true)
    const entry = readManualDraftEntry(owner)
    if (entry) {
      const restored = fromStoredAgentDraft(entry.draft, entry.runtimeId)
      setDraft(runtimeId ? applyDraftRuntimeChange(restored, runtimeId) : restored)
    }
  }
  useEffect(() => {
    if (!isRestored || !isEdited) return
    const entry = { runtimeId: draft.runtimeId, draft: toStoredAgentDraft(draft, null) }
    useManualAgentDraftStore.getState().setManualDraftEntry(owner, entry)
  }, [isRestored, isEdited, owner, draft])
}
