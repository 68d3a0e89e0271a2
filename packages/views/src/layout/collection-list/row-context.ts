import { createContext, use, type Dispatch, type SetStateAction } from 'react'
import type { RowMenuState } from '../../popups/point-menu.ts'

export interface CollectionRow {
  menu: RowMenuState
  setMenu: Dispatch<SetStateAction<RowMenuState>>
  /** Given by rows that come by the thousand, until somebody is at the row: its menu is then no more than a button. */
  wake?: () => void
}

/** A row shares the state of its menu with everything inside it. */
export const CollectionRowContext = createContext<CollectionRow | null>(null)

export const useCollectionRowMenuState = (): CollectionRow | null => use(CollectionRowContext)
