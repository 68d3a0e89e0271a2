import { createWorkspaceStore, type WorkspaceStoreOptions } from '../../platform/workspace-store.ts'
import { mergeViewStatePersisted, persistedViewState } from './stored-view-state.ts'
import type { IssueViewState, IssueViewStoreState } from './view-state.ts'
import { viewStoreSlice } from './view-store-slice.ts'

/** How a store that holds a page's view of issues is kept. */
export const viewStorePersistOptions = (
  name: string,
): WorkspaceStoreOptions<IssueViewStoreState, Partial<IssueViewState>> => ({
  name,
  partialize: persistedViewState,
  merge: mergeViewStatePersisted,
})

/** Of the workspace's issues page. */
export const useIssueViewStore = createWorkspaceStore(viewStoreSlice, viewStorePersistOptions('quorvel_issues_view'))
