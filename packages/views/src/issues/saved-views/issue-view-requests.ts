import { create } from 'zustand'

/** The place in which a view's name is edited. */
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

/**
 * Request to edit a view, for example from the sidebar. The header of the view's page responds by opening its filter
 * menu.
 */
export const useIssueViewEditStore = create<IssueViewEdit>()((set) => ({
  viewId: null,
  start: (viewId) => set({ viewId }),
  stop: () => set({ viewId: null }),
}))
