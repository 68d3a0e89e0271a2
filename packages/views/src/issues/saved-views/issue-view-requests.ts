import { create } from 'zustand'

/** Where a view's name can be edited in place. */
export type RenameSurface = 'sidebar' | 'header'

interface IssueViewRename {
  target: { viewId: string; surface: RenameSurface } | null
  start: (viewId: string, surface: RenameSurface) => void
  stop: () => void
}

/** The view whose name is being edited. */
export const useIssueViewRenameStore = create<IssueViewRename>()((set) => ({
  target: null,
  start: (viewId, surface) => set({ target: { viewId, surface } }),
  stop: () => set({ target: null }),
}))

interface IssueViewEdit {
  viewId: string | null
  start: (viewId: string) => void
  stop: () => void
}

/** A view that somebody wants to edit from elsewhere. The header of its page opens its filter menu for it. */
export const useIssueViewEditStore = create<IssueViewEdit>()((set) => ({
  viewId: null,
  start: (viewId) => set({ viewId }),
  stop: () => set({ viewId: null }),
}))
