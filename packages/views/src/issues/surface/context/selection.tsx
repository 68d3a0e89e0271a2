import { toggled } from '@quorvel/core/lib/toggled.ts'
import { createContext, use, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { createStore, useStore, type StoreApi } from 'zustand'

export interface IssueSelection {
  selectedIds: ReadonlySet<string>
  toggle: (id: string) => void
  select: (ids: readonly string[]) => void
  deselect: (ids: readonly string[]) => void
  clear: () => void
}
export type IssueSelectionStore = StoreApi<IssueSelection>

export const createIssueSelection = (): IssueSelectionStore =>
  createStore<IssueSelection>()((set) => {
    /** Returns the same state if nothing changes, so that subscribers don't rerender. */
    const setEach = (ids: readonly string[], isSelected: boolean) =>
      set((state) => {
        const others = ids.filter((id) => state.selectedIds.has(id) !== isSelected)
        if (others.length === 0) return state
        const selectedIds = new Set(state.selectedIds)
        for (const id of others) selectedIds[isSelected ? 'add' : 'delete'](id)
        return { selectedIds }
      })
    return {
      selectedIds: new Set(),
      toggle: (id) => set(({ selectedIds }) => ({ selectedIds: new Set(toggled([...selectedIds], id)) })),
      select: (ids) => setEach(ids, true),
      deselect: (ids) => setEach(ids, false),
      clear: () => set((state) => (state.selectedIds.size === 0 ? state : { selectedIds: new Set() })),
    }
  })

/**
 * Creates the selection of a page. It is cleared when `resetKey` changes, which stands for the filters: otherwise the next
 * bulk change would include issues that were selected under another filter and are now out of sight.
 */
export function useCreateIssueSurfaceSelection(resetKey: string): IssueSelectionStore {
  const [selection] = useState(createIssueSelection)
  const lastKey = useRef(resetKey)
  useLayoutEffect(() => {
    // React also runs this effect when a hidden tab is shown again. The selection must stay then.
    if (lastKey.current !== resetKey) selection.getState().clear()
    lastKey.current = resetKey
  }, [selection, resetKey])
  return selection
}

/** The default store, for rows that render outside an issue page. */
const elsewhere = createIssueSelection()
const SelectionContext = createContext<IssueSelectionStore>(elsewhere)

interface IssueSurfaceSelectionProviderProps {
  selection: IssueSelectionStore
  children: ReactNode
}

export const IssueSurfaceSelectionProvider = ({ selection, children }: IssueSurfaceSelectionProviderProps) => (
  <SelectionContext value={selection}>{children}</SelectionContext>
)

/**
 * Returns the store with the selected issues of the surrounding page, to read or change the selection without
 * subscribing to it.
 */
export const useIssueSurfaceSelectionApi = (): IssueSelectionStore => use(SelectionContext)

/**
 * Subscribes to the whole selection. Rows should use `useIsIssueSelected` instead, so that they rerender only when
 * their own state changes.
 */
export const useIssueSurfaceSelection = (): IssueSelection => useStore(useIssueSurfaceSelectionApi())

export const useIsIssueSelected = (id: string): boolean =>
  useStore(useIssueSurfaceSelectionApi(), ({ selectedIds }) => selectedIds.has(id))
