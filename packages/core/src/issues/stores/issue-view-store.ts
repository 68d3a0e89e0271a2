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

/** View settings for the whole workspace. The issues page doesn't use them: it stores its settings for each scope. */
export const useIssueViewStore = createWorkspaceStore(viewStoreSlice, viewStorePersistOptions('quorvel_issues_view'))
