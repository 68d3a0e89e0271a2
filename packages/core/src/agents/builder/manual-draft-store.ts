import { createSharedDraftStore } from '../../drafts/shared-draft-store.ts'
import { isRecord } from '../../lib/is-record.ts'
import { omit } from '../../lib/omit.ts'
import { readStoredAgentDraft, type StoredAgentDraft } from './stored-agent-draft.ts'

export interface ManualDraftEntry {
  runtimeId: string
  draft: StoredAgentDraft
}

/** The blank form and the copy of each agent keep their own drafts. */
export const manualDraftOwner = (duplicateId: string | null): string =>
  duplicateId === null ? 'blank' : `copy:${duplicateId}`

interface ManualAgentDraftState {
  byOwner: Readonly<Record<string, ManualDraftEntry>>
  setManualDraftEntry: (owner: string, entry: ManualDraftEntry) => void
  clearManualDraftForOwner: (duplicateId: string | null) => void
}

function readEntry(value: unknown): ManualDraftEntry | undefined {
  if (!isRecord(value)) return undefined
  const { runtimeId } = value
  const draft = readStoredAgentDraft(value['draft'])
  return typeof runtimeId === 'string' && draft ? { runtimeId, draft } : undefined
}

/** Unfinished forms of new agents. They survive closing the tab and restarting the application. */
export const useManualAgentDraftStore = createSharedDraftStore<ManualAgentDraftState>(
  (set) => ({
    byOwner: {},
    setManualDraftEntry: (owner, entry) => set(({ byOwner }) => ({ byOwner: { ...byOwner, [owner]: entry } })),
    clearManualDraftForOwner: (duplicateId) =>
      set(({ byOwner }) => ({ byOwner: omit(byOwner, [manualDraftOwner(duplicateId)]) })),
  }),
  {
    storageKey: 'quorvel_agent_drafts',
    // The form stores a draft as soon as it opens, so a draft can be empty.
    hasText: ({ byOwner }) =>
      Object.values(byOwner).some(({ draft: { name, description, instructions, conversation_starters = [] } }) =>
        [
          name,
          description,
          instructions,
          ...conversation_starters.flatMap(({ label, prompt }) => [label, prompt]),
        ].some((text) => text.trim() !== ''),
      ),
    keep: ({ byOwner }) => byOwner,
    receive: (parts, { byOwner }) => {
      const next = { ...byOwner }
      for (const [owner, stored] of Object.entries(parts)) {
        const entry = readEntry(stored)
        if (entry) next[owner] = entry
        else delete next[owner]
      }
      return { byOwner: next }
    },
  },
)

/** Reads without subscribing. Call it once, when a form opens. */
export const readManualDraftEntry = (owner: string): ManualDraftEntry | undefined =>
  readEntry(useManualAgentDraftStore.readPart(owner))
