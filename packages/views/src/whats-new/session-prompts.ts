import { create } from 'zustand'

export type CornerPrompt = 'star' | 'whats-new'

interface SessionPrompts {
  /** Whether the survey or the star prompt has been shown. Only one of them is shown until the page reloads. */
  prompted: boolean
  markPrompted(): void
  /** Whether the survey is open, or is still deciding whether to open. */
  surveyPending: boolean
  setSurveyPending(pending: boolean): void
  /** The prompt that uses the bottom-right corner. */
  corner: CornerPrompt | null
  /** Takes the corner if it is free. Returns whether this prompt has it now. */
  claimCorner: (name: CornerPrompt) => boolean
  releaseCorner: (name: CornerPrompt) => void
  deckDealt: boolean
  markDeckDealt(): void
  /** Resets the state, as a reload of the page would. */
  reset(): void
}

const fresh = { prompted: false, surveyPending: false, corner: null, deckDealt: false }

/** Coordinates the prompts of a window, so that they neither follow nor cover each other. */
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
