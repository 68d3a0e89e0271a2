import { useLayoutEffect, type ReactNode } from 'react'
import { applyColourMode, useColourMode } from '../colour-mode.tsx'
import { TooltipProvider } from './tooltip.tsx'

/**
 * Provides the colour mode and shared tooltip delays. Render it once around the page. Read the mode with
 * `useColourMode`.
 */
export function ThemeProvider({ children }: { children?: ReactNode }) {
  const { resolvedMode } = useColourMode()
  useLayoutEffect(() => applyColourMode(resolvedMode), [resolvedMode])
  return <TooltipProvider>{children}</TooltipProvider>
}
