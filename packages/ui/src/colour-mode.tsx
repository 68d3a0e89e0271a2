import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useMediaQuery } from './hooks/use-media-query.ts'

export type ColourMode = 'light' | 'dark' | 'system'

export const COLOUR_MODE_KEY = 'quorvel_colour_mode'

const modes: readonly unknown[] = ['light', 'dark', 'system'] satisfies ColourMode[]

/** `mode` is nothing until the person chooses one. */
const useStore = create<{ mode?: ColourMode }>()(
  persist(() => ({}), {
    name: COLOUR_MODE_KEY,
    merge: (stored, current) => {
      const mode = (stored as { mode?: ColourMode } | undefined)?.mode
      return modes.includes(mode) ? { mode } : current
    },
  }),
)

// All windows share the choice.
if (typeof window !== 'undefined')
  window.addEventListener('storage', (event) => {
    if (event.key === COLOUR_MODE_KEY) void useStore.persist.rehydrate()
  })

export const setColourMode = (mode: ColourMode): void => {
  useStore.setState({ mode })
}

export interface ColourModeState {
  /** What the person chose. */
  mode: ColourMode
  /** What the page shows. */
  resolvedMode: 'light' | 'dark'
  setMode: (mode: ColourMode) => void
}

export function useColourMode(defaultMode: ColourMode = 'system'): ColourModeState {
  const mode = useStore((state) => state.mode) ?? defaultMode
  const dark = useMediaQuery('(prefers-color-scheme: dark)')
  return { mode, resolvedMode: mode === 'system' ? (dark ? 'dark' : 'light') : mode, setMode: setColourMode }
}

/** The mode that the page shows. */
export const useAppliedMode = (): 'light' | 'dark' => useColourMode().resolvedMode

/** Changes the page's looks at once. With transitions, every control would fade at its own pace. */
export function withoutTransitions(change: () => void): void {
  const still = document.createElement('style')
  still.textContent = '*, ::before, ::after { transition: none !important }'
  document.head.append(still)
  change()
  // Reading a style makes the browser work out the new colours before transitions return.
  if (getComputedStyle(document.body).opacity) setTimeout(() => still.remove(), 1)
}

/** Puts the mode on the document. */
export function applyColourMode(mode: 'light' | 'dark', root: HTMLElement = document.documentElement): void {
  if (root.classList.contains(`theme-${mode}`)) return
  withoutTransitions(() => {
    root.classList.remove('theme-light', 'theme-dark')
    root.classList.add(`theme-${mode}`)
  })
}
