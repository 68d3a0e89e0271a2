import { isRecord } from '../lib/is-record.ts'
import { createSharedDraftStore, type SharedDraftStore } from './shared-draft-store.ts'

interface DraftState<Draft> {
  draft: Draft
  setDraft: (patch: Partial<Draft>) => void
  clearDraft: () => void
  /** Whether the draft has content worth keeping. */
  hasDraft: () => boolean
}

interface DraftStoreConfig<Draft> {
  storageKey: string
  /** Plain data. */
  emptyData: Draft
  hasMeaningful: (draft: Draft) => boolean
  /** Converts a stored draft of any version to the current fields. */
  migrateData?: (stored: unknown) => Partial<Draft>
  /** Whether each workspace has its own draft. Defaults to true. */
  workspaceScoped?: boolean
}

/** A store for the draft of one form. */
export function createDraftStore<Draft extends object>({
  storageKey,
  emptyData,
  hasMeaningful,
  migrateData = (stored) => (isRecord(stored) ? (stored as Partial<Draft>) : {}),
  workspaceScoped,
}: DraftStoreConfig<Draft>): SharedDraftStore<DraftState<Draft>> {
  return createSharedDraftStore<DraftState<Draft>>(
    (set, get) => ({
      draft: structuredClone(emptyData),
      setDraft: (patch) => set(({ draft }) => ({ draft: { ...draft, ...patch } })),
      clearDraft: () => set({ draft: structuredClone(emptyData) }),
      hasDraft: () => hasMeaningful(get().draft),
    }),
    {
      storageKey,
      workspaceScoped,
      keep: ({ draft }) => ({ draft }),
      hasText: ({ draft }) => hasMeaningful(draft),
      receive: ({ draft }) => ({ draft: { ...structuredClone(emptyData), ...migrateData(draft) } }),
    },
  )
}
