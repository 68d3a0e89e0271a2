import { create } from 'zustand'

export type DevPrompt = 'star' | 'survey' | 'whats-new' | 'whats-new-check'

interface DevPrompts {
  pending: ReadonlySet<DevPrompt>
  trigger(name: DevPrompt): void
  /** Returns whether the prompt was triggered, and clears the trigger. */
  take(name: DevPrompt): boolean
}

/** Lets the developer toolbar open prompts that otherwise wait for their conditions. */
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
