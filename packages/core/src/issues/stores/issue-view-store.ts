import { createWorkspaceStore, type WorkspaceStoreOptions } from '../../platform/workspace-store.ts'
import { mergeViewStatePersisted, persistedViewState } from './stored-view-state.ts'
import type { IssueViewState, IssueViewStoreState } from './view-state.ts'
import { viewStoreSlice } from './view-store-slice.ts'

/** Storage options for a page's view settings. */
export const viewStorePersistOptions = (
  name: string,
): WorkspaceStoreOptions<IssueViewStoreState, Partial<IssueViewState>> => ({
  name,
  partialize: persistedViewState,
  merge: mergeViewStatePersisted,
})

/** The view settings of the workspace's issues page. */
export const useIssueViewStore = createWorkspaceStore(viewStoreSlice, viewStorePersistOptions('quorvel_issues_view'))
