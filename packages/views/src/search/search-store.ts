import { create } from 'zustand'
import type { StackEntry } from './shell/palette-types.ts'

interface SearchState {
  open: boolean
  /** The page that the palette opens with. The palette resets it to null. */
  launchPage: StackEntry | null
  setOpen: (open: boolean) => void
  toggle: () => void
}

/** Whether the command palette is open. */
export const useSearchStore = create<SearchState>()((set) => ({
  open: false,
  launchPage: null,
  setOpen: (open) => set({ open }),
  toggle: () => set(({ open }) => ({ open: !open })),
}))

export const openPalettePage = (launchPage: StackEntry): void => useSearchStore.setState({ launchPage, open: true })
export const usePendingPalettePage = (): StackEntry | null => useSearchStore((state) => state.launchPage)
export const clearPendingPalettePage = (): void => useSearchStore.setState({ launchPage: null })
