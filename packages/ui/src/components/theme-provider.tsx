import { useLayoutEffect, type ReactNode } from 'react'
import { applyColourMode, useColourMode, type ColourMode } from '../colour-mode.tsx'
import { TooltipProvider } from './tooltip.tsx'

export interface ThemeProviderProps {
  children?: ReactNode
  /** Until the person chooses. */
  defaultMode?: ColourMode
  /** Shown whatever the person chose. */
  forcedMode?: 'light' | 'dark'
}

/** Stands once around the page: colour mode and shared tooltip timing. Read the mode with `useColourMode`. */
export function ThemeProvider({ children, defaultMode, forcedMode }: ThemeProviderProps) {
  const { resolvedMode } = useColourMode(defaultMode)
  const shown = forcedMode ?? resolvedMode
  useLayoutEffect(() => applyColourMode(shown), [shown])
  return <TooltipProvider>{children}</TooltipProvider>
}
