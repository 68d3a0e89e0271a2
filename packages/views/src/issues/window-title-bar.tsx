import { createContext, use, type ReactNode } from 'react'

/** How a page's header stands in for the title bar of its window. */
export interface WindowTitleBar {
  className: string
  /** For what in it must still take a press. */
  controlsClassName: string
}

const WindowTitleBarContext = createContext<WindowTitleBar | null>(null)

/** Tells the page below whether it owns the title bar. A page inside another one never does. */
export const WindowTitleBarProvider = ({ value, children }: { value: WindowTitleBar | null; children: ReactNode }) => (
  <WindowTitleBarContext value={value}>{children}</WindowTitleBarContext>
)

export const useWindowTitleBar = (): WindowTitleBar | null => use(WindowTitleBarContext)
