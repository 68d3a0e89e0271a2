import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueViewStore, IssueViewStoreState } from '@quorvel/core/issues/stores/view-state.ts'
import { createContext, use, type ReactNode } from 'react'
import { useStore } from 'zustand'

const ViewStoreContext = createContext<IssueViewStore | null>(null)
const ViewIdContext = createContext<string | undefined>(undefined)
const ViewBaselineContext = createContext<IssueViewBaseline | null>(null)

interface ViewStoreProviderProps {
  store: IssueViewStore
  /** Undefined if no view is open. */
  viewId?: string
  children: ReactNode
}

export const ViewStoreProvider = ({ store, viewId, children }: ViewStoreProviderProps) => (
  <ViewStoreContext value={store}>
    <ViewIdContext value={viewId}>{children}</ViewIdContext>
  </ViewStoreContext>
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

/**
 * Returns the key under which a container's scroll position is stored. Positions are stored by path, which the views of a
 * page share, so each view has its own keys.
 */
export function useScrollKey(container: string): string {
  const viewId = use(ViewIdContext)
  return viewId === undefined ? container : `${container}:${viewId}`
}

interface ViewBaselineProviderProps {
  baseline: IssueViewBaseline | null
  children: ReactNode
}

export const ViewBaselineProvider = ({ baseline, children }: ViewBaselineProviderProps) => (
  <ViewBaselineContext value={baseline}>{children}</ViewBaselineContext>
)

/** Returns the filters that define the open built-in view. Null if no view or a saved one is open. */
export const useViewBaseline = (): IssueViewBaseline | null => use(ViewBaselineContext)
