import type { Folder } from '@quorvel/core/types/project.ts'
import { create } from 'zustand'

export type FolderDialog =
  /** `fileProjectId` is a project to move to the new folder. */
  { kind: 'create'; fileProjectId?: string } | { kind: 'rename'; folder: Folder } | { kind: 'delete'; folder: Folder }

interface FolderDialogState {
  dialog: FolderDialog | null
  openDialog: (dialog: FolderDialog) => void
  close: () => void
}

/** The window's open folder dialog. Stored here because the menu that opens it unmounts. */
export const useFolderDialogStore = create<FolderDialogState>((set) => ({
  dialog: null,
  openDialog: (dialog) => set({ dialog }),
  close: () => set({ dialog: null }),
}))
