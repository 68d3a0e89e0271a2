import { createContext, use, type ReactNode } from 'react'

/** Makes a page's header act as the title bar of its window. */
export interface WindowTitleBar {
  className: string
  /** Class for controls inside the title bar, which would otherwise drag the window instead of receiving clicks. */
  controlsClassName: string
}

const WindowTitleBarContext = createContext<WindowTitleBar | null>(null)

/**
 * Tells the page below whether its header is the window's title bar. Pass null for a page that is embedded in another
 * one.
 */
export const WindowTitleBarProvider = ({ value, children }: { value: WindowTitleBar | null; children: ReactNode }) => (
  <WindowTitleBarContext value={value}>{children}</WindowTitleBarContext>
)

export const useWindowTitleBar = (): WindowTitleBar | null => use(WindowTitleBarContext)
