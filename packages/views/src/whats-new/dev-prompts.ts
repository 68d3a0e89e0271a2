import { create } from 'zustand'

export type DevPrompt = 'star' | 'survey' | 'whats-new' | 'whats-new-check'

interface DevPrompts {
  pending: ReadonlySet<DevPrompt>
  trigger(name: DevPrompt): void
  /** Answers whether it was wanted; it counts once. */
  take(name: DevPrompt): boolean
}

/** Lets a developer call up a prompt that otherwise waits for its moment. */
export const useDevPromptStore = create<DevPrompts>()((set, get) => ({
  pending: new Set(),
  trigger: (name) => set({ pending: new Set([...get().pending, name]) }),
  take(name) {
    const { pending } = get()
    if (!pending.has(name)) return false
    set({ pending: new Set([...pending].filter((each) => each !== name)) })
    return true
  },
}))
