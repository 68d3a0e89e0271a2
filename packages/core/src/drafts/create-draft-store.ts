import type { StoreApi, UseBoundStore } from 'zustand'
import { isRecord } from '../lib/is-record.ts'
import { createSharedDraftStore } from './shared-draft-store.ts'

interface DraftState<Draft> {
  draft: Draft
  setDraft: (patch: Partial<Draft>) => void
  clearDraft: () => void
  /** Whether there is something that is worth coming back to. */
  hasDraft: () => boolean
}

interface DraftStoreConfig<Draft> {
  storageKey: string
  /** Plain data. */
  emptyData: Draft
  hasMeaningful: (draft: Draft) => boolean
  /** Brings a stored draft of any age up to today's fields. */
  migrateData?: (stored: unknown) => Partial<Draft>
  /** Each workspace has its own draft, unless this is false. */
  workspaceScoped?: boolean
}

/** A store for one form that is not sent yet. */
export function createDraftStore<Draft extends object>({
  storageKey,
  emptyData,
  hasMeaningful,
  migrateData = (stored) => (isRecord(stored) ? (stored as Partial<Draft>) : {}),
  workspaceScoped,
}: DraftStoreConfig<Draft>): UseBoundStore<StoreApi<DraftState<Draft>>> {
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
      receive: ({ draft }) => ({ draft: { ...structuredClone(emptyData), ...migrateData(draft) } }),
    },
  )
}
