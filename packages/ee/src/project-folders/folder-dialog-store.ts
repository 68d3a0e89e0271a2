import type { Folder } from '@quorvel/core/types/project.ts'
import { create } from 'zustand'

export type FolderDialog =
  /** With a project to put into the new folder. */
  { kind: 'create'; fileProjectId?: string } | { kind: 'rename'; folder: Folder } | { kind: 'delete'; folder: Folder }

interface FolderDialogState {
  dialog: FolderDialog | null
  openDialog: (dialog: FolderDialog) => void
  close: () => void
}

/** The window's current folder dialog. It outlives the menu that opened it. */
export const useFolderDialogStore = create<FolderDialogState>((set) => ({
  dialog: null,
  openDialog: (dialog) => set({ dialog }),
  close: () => set({ dialog: null }),
}))
