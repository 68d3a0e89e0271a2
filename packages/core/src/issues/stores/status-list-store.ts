import { createStore } from 'zustand'
import type { IssueViewStore, IssueViewStoreState } from './view-state.ts'
import { viewStoreSlice } from './view-store-slice.ts'

/** Lists every issue of one status, whatever the person has filtered or hidden elsewhere. Nothing of it is kept. */
export const createIssueStatusListStore = (key: string): IssueViewStore =>
  createStore<IssueViewStoreState>()((...store) => ({
    ...viewStoreSlice(...store),
    viewMode: 'list',
    statusFilters: [key],
    hiddenStatuses: [],
  }))
