import { createContext, use, type Dispatch, type SetStateAction } from 'react'
import type { RowMenuState } from '../../popups/point-menu.ts'

export interface CollectionRow {
  menu: RowMenuState
  setMenu: Dispatch<SetStateAction<RowMenuState>>
  /** Mounts the row's menu. Set in long lists until the row is hovered or focused, while its menu is only a button. */
  wake?: () => void
}

/** The state of the row's menu, for everything inside the row. */
export const CollectionRowContext = createContext<CollectionRow | null>(null)

export const useCollectionRowMenuState = (): CollectionRow | null => use(CollectionRowContext)
