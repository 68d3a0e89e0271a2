import { createContext, use, type RefObject } from 'react'

/** The scrolling element of the column, for lists inside it that draw only what is seen. */
export const PanelScrollContext = createContext<RefObject<HTMLElement | null> | null>(null)
export const usePanelScrollRef = (): RefObject<HTMLElement | null> | null => use(PanelScrollContext)

/** Whether columns fade where they go on. Those beside a page have a hairline and need none. */
export const PanelScrollFadeContext = createContext(false)
