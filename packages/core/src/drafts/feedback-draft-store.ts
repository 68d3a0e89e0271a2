import { createSharedDraftStore } from './shared-draft-store.ts'

interface FeedbackDraft {
  message: string
}

interface FeedbackDraftState {
  draft: FeedbackDraft
  setDraft: (patch: Partial<FeedbackDraft>) => void
  clearDraft: () => void
}

/** The unsent text of the feedback dialog, shared by all workspaces. */
export const useFeedbackDraftStore = createSharedDraftStore<FeedbackDraftState>(
  (set) => ({
    draft: { message: '' },
    setDraft: (patch) => set(({ draft }) => ({ draft: { ...draft, ...patch } })),
    clearDraft: () => set({ draft: { message: '' } }),
  }),
  {
    storageKey: 'quorvel_feedback_draft',
    workspaceScoped: false,
    hasText: ({ draft }) => draft.message.trim() !== '',
    keep: ({ draft }) => ({ message: draft.message }),
    receive: ({ message }, { draft }) => ({ draft: typeof message === 'string' ? { message } : draft }),
  },
)
