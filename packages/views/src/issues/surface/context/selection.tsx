import { toggled } from '@quorvel/core/lib/toggled.ts'
import { createContext, use, type ReactNode } from 'react'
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
    /** A choice that changes nothing draws nothing anew. */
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

/** For rows outside of every page of issues. */
const elsewhere = createIssueSelection()
const SelectionContext = createContext<IssueSelectionStore>(elsewhere)

interface IssueSurfaceSelectionProviderProps {
  selection: IssueSelectionStore
  children: ReactNode
}

export const IssueSurfaceSelectionProvider = ({ selection, children }: IssueSurfaceSelectionProviderProps) => (
  <SelectionContext value={selection}>{children}</SelectionContext>
)

/** The ticked issues of the surrounding page, for reads and writes outside of drawing. */
export const useIssueSurfaceSelectionApi = (): IssueSelectionStore => use(SelectionContext)

/** All of it. Rows follow only their own tick, with `useIsIssueSelected`. */
export const useIssueSurfaceSelection = (): IssueSelection => useStore(useIssueSurfaceSelectionApi())

export const useIsIssueSelected = (id: string): boolean =>
  useStore(useIssueSurfaceSelectionApi(), ({ selectedIds }) => selectedIds.has(id))
