import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useMediaQuery } from './hooks/use-media-query.ts'

export type ColourMode = 'light' | 'dark' | 'system'

export const COLOUR_MODE_KEY = 'quorvel_colour_mode'

const modes: readonly unknown[] = ['light', 'dark', 'system'] satisfies ColourMode[]

/** Stores the selected colour mode. `mode` is undefined until the user selects one. */
const useStore = create<{ mode?: ColourMode }>()(
  persist(() => ({}), {
    name: COLOUR_MODE_KEY,
    merge: (stored, current) => {
      const mode = (stored as { mode?: ColourMode } | undefined)?.mode
      return modes.includes(mode) ? { mode } : current
    },
  }),
)

// Synchronises the setting with other windows.
if (typeof window !== 'undefined')
  window.addEventListener('storage', (event) => {
    if (event.key === COLOUR_MODE_KEY) void useStore.persist.rehydrate()
  })

export const setColourMode = (mode: ColourMode): void => {
  useStore.setState({ mode })
}

export interface ColourModeState {
  /** The selected mode. */
  mode: ColourMode
  /** The mode that is currently displayed. */
  resolvedMode: 'light' | 'dark'
  setMode: (mode: ColourMode) => void
}

export function useColourMode(): ColourModeState {
  const mode = useStore((state) => state.mode) ?? 'system'
  const dark = useMediaQuery('(prefers-color-scheme: dark)')
  return { mode, resolvedMode: mode === 'system' ? (dark ? 'dark' : 'light') : mode, setMode: setColourMode }
}

/** The mode that is currently displayed. */
export const useAppliedMode = (): 'light' | 'dark' => useColourMode().resolvedMode

/** Disables transitions during a change of theme. Otherwise controls would fade at different speeds. */
export function withoutTransitions(change: () => void): void {
  const still = document.createElement('style')
  still.textContent = '*, ::before, ::after { transition: none !important }'
  document.head.append(still)
  change()
  // Reading a computed style forces the browser to apply the new colours before transitions are enabled again.
  if (getComputedStyle(document.body).opacity) setTimeout(() => still.remove(), 1)
}

/** Sets the mode's class on the document. */
export function applyColourMode(mode: 'light' | 'dark', root: HTMLElement = document.documentElement): void {
  if (root.classList.contains(`theme-${mode}`)) return
  withoutTransitions(() => {
    root.classList.remove('theme-light', 'theme-dark')
    root.classList.add(`theme-${mode}`)
  })
}
