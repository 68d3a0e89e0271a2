import { create } from 'zustand'

export interface ThemeFolderStatus {
  /** Where the themes folder lies. Null before it has been read. */
  path: string | null
  /** The entries that gave no theme, with what their authors should know. */
  problems: readonly { folder: string; errors: readonly string[] }[]
}

/** What this window found when it last read the themes folder. */
export const useThemeFolderStatus = create<ThemeFolderStatus>()(() => ({ path: null, problems: [] }))
