import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueViewStore, IssueViewStoreState } from '@quorvel/core/issues/stores/view-state.ts'
import { createContext, use, type ReactNode } from 'react'
import { useStore } from 'zustand'

const ViewStoreContext = createContext<IssueViewStore | null>(null)
const ViewBaselineContext = createContext<IssueViewBaseline | null>(null)

export const ViewStoreProvider = ({ store, children }: { store: IssueViewStore; children: ReactNode }) => (
  <ViewStoreContext value={store}>{children}</ViewStoreContext>
)

/** Returns the store with the view settings of the surrounding page, to read or change them without subscribing. */
export function useViewStoreApi(): IssueViewStore {
  const store = use(ViewStoreContext)
  if (!store) throw new Error('There is no page of issues around this, or it has no ViewStoreProvider')
  return store
}

/** Subscribes to one value of the page's view settings. */
export const useViewStore = <T,>(selector: (state: IssueViewStoreState) => T): T =>
  useStore(useViewStoreApi(), selector)

interface ViewBaselineProviderProps {
  baseline: IssueViewBaseline | null
  children: ReactNode
}

export const ViewBaselineProvider = ({ baseline, children }: ViewBaselineProviderProps) => (
  <ViewBaselineContext value={baseline}>{children}</ViewBaselineContext>
)

/** Returns the filters that define the open built-in view. Null if no view or a saved one is open. */
export const useViewBaseline = (): IssueViewBaseline | null => use(ViewBaselineContext)
