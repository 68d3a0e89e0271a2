import { useLayoutEffect, type ReactNode } from 'react'
import { applyColourMode, useColourMode, type ColourMode } from '../colour-mode.tsx'
import { TooltipProvider } from './tooltip.tsx'

export interface ThemeProviderProps {
  children?: ReactNode
  /** The colour mode that is used until the user selects one. */
  defaultMode?: ColourMode
}

/**
 * Provides the colour mode and shared tooltip delays. Render it once around the page. Read the mode with
 * `useColourMode`.
 */
export function ThemeProvider({ children, defaultMode }: ThemeProviderProps) {
  const { resolvedMode } = useColourMode(defaultMode)
  useLayoutEffect(() => applyColourMode(resolvedMode), [resolvedMode])
  return <TooltipProvider>{children}</TooltipProvider>
}
