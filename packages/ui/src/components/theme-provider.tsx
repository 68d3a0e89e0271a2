import { useLayoutEffect, type ReactNode } from 'react'
import { applyColourMode, useColourMode, type ColourMode } from '../colour-mode.tsx'
import { TooltipProvider } from './tooltip.tsx'

export interface ThemeProviderProps {
  children?: ReactNode
  /** The colour mode that is used until the user selects one. */
  defaultMode?: ColourMode
  /** A fixed colour mode that replaces the selected one. */
  forcedMode?: 'light' | 'dark'
}

/**
 * Provides the colour mode and shared tooltip delays. Render it once around the page. Read the mode with
 * `useColourMode`.
 */
export function ThemeProvider({ children, defaultMode, forcedMode }: ThemeProviderProps) {
  const { resolvedMode } = useColourMode(defaultMode)
  const shown = forcedMode ?? resolvedMode
  useLayoutEffect(() => applyColourMode(shown), [shown])
  return <TooltipProvider>{children}</TooltipProvider>
}
