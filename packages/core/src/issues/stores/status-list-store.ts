import { createStore } from 'zustand'
import type { IssueViewStore, IssueViewStoreState } from './view-state.ts'
import { viewStoreSlice } from './view-store-slice.ts'

/** Lists all issues of one status, regardless of the user's filters. Not stored. */
export const createIssueStatusListStore = (key: string): IssueViewStore =>
  createStore<IssueViewStoreState>()((...store) => ({
    ...viewStoreSlice(...store),
    viewMode: 'list',
    statusFilters: [key],
    hiddenStatuses: [],
  }))
