import { createContext, use } from 'react'
import type { HostDialog, StackEntry } from './palette-types.ts'

export interface PaletteOperations {
  close: () => void
  push: (entry: StackEntry) => void
  /**
   * Closes the palette and opens a path, in a new tab if the modifier keys asked for it. `prepare` only runs if the path opens in the
   * current tab.
   */
  navigate: (path: string, prepare?: () => void) => void
  openHostDialog: (dialog: HostDialog) => void
}

export const PaletteContext = createContext<PaletteOperations | null>(null)

export function usePalette(): PaletteOperations {
  const palette = use(PaletteContext)
  if (!palette) throw new Error('This component needs the command palette around it.')
  return palette
}
