import { create } from 'zustand'

export interface ThemeFolderStatus {
  /** The path of the themes folder. Null until it has been read. */
  path: string | null
  /** Entries without a valid theme, with error messages for their authors. */
  problems: readonly { folder: string; errors: readonly string[] }[]
}

/** The result of this window's last read of the themes folder. */
export const useThemeFolderStatus = create<ThemeFolderStatus>()(() => ({ path: null, problems: [] }))
