import { createContext, use, type RefObject } from 'react'

/** The scroll container of the column. Virtual lists inside it need it to render only their visible rows. */
export const PanelScrollContext = createContext<RefObject<HTMLElement | null> | null>(null)
export const usePanelScrollRef = (): RefObject<HTMLElement | null> | null => use(PanelScrollContext)

/** Whether the edges of a scrolled column fade out. False for columns next to a page, which have a border instead. */
export const PanelScrollFadeContext = createContext(false)
