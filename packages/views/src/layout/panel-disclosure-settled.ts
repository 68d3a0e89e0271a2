import { createContext, use } from 'react'

/** False while anything around the component is still opening or closing, so measuring and scrolling must wait. */
export const PanelDisclosureSettledContext = createContext(true)
export const usePanelDisclosureSettled = (): boolean => use(PanelDisclosureSettledContext)
