import { create } from 'zustand'

export type CornerPrompt = 'star' | 'whats-new'

interface SessionPrompts {
  /** The survey or the star card has been shown: one such prompt is enough for a session. */
  prompted: boolean
  markPrompted(): void
  /** The survey is open, or may still open. */
  surveyPending: boolean
  setSurveyPending(pending: boolean): void
  /** Who holds the bottom-right corner. */
  corner: CornerPrompt | null
  /** Answers whether the corner is theirs now. */
  claimCorner: (name: CornerPrompt) => boolean
  releaseCorner: (name: CornerPrompt) => void
  deckDealt: boolean
  markDeckDealt(): void
  /** Forgets all of it, as a reload would. */
  reset(): void
}

const fresh = { prompted: false, surveyPending: false, corner: null, deckDealt: false }

/** Keeps the quiet prompts of a window from interrupting twice, and from lying over each other. */
export const useSessionPromptStore = create<SessionPrompts>()((set, get) => ({
  ...fresh,
  markPrompted: () => set({ prompted: true }),
  setSurveyPending: (surveyPending) => set({ surveyPending }),
  claimCorner(name) {
    if (get().corner === null) set({ corner: name })
    return get().corner === name
  },
  releaseCorner(name) {
    if (get().corner === name) set({ corner: null })
  },
  markDeckDealt: () => set({ deckDealt: true }),
  reset: () => set(fresh),
}))
