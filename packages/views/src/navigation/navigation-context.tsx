import { setWorkspaceListCache } from '@quorvel/core/paths/known-workspaces.ts'
import { useQueryClient } from '@tanstack/react-query'
import { createContext, use, useCallback, useMemo, useState, useTransition, type ReactNode } from 'react'
import type { NavigationAdapter } from './navigation-adapter.ts'

const NavigationContext = createContext<NavigationAdapter | null>(null)
export const NavigationPendingContext = createContext(false)
/** Takes +1 when a screen starts loading what it moves to, and -1 when it has it. */
export const NavigationPendingReportContext = createContext<(delta: number) => void>(() => {})

export function NavigationProvider({ value, children }: { value: NavigationAdapter; children: ReactNode }) {
  const [isMoving, startTransition] = useTransition()
  const [pending, setPending] = useState(0)
  const report = useCallback((delta: number) => setPending((count) => Math.max(0, count + delta)), [])
  const adapter = useMemo<NavigationAdapter>(
    () => ({
      ...value,
      push: (path) => startTransition(() => value.push(path)),
      replace: (path) => startTransition(() => value.replace(path)),
    }),
    [value],
  )
  // While rendering, so that the first path that a screen below reads is read rightly.
  setWorkspaceListCache(useQueryClient())
  return (
    <NavigationContext value={adapter}>
      <NavigationPendingReportContext value={report}>
        <NavigationPendingContext value={isMoving || pending > 0}>{children}</NavigationPendingContext>
      </NavigationPendingReportContext>
    </NavigationContext>
  )
}

/** For what can also stand alone, outside any window's navigation. */
export const useOptionalNavigation = (): NavigationAdapter | null => use(NavigationContext)

export function useNavigation(): NavigationAdapter {
  const navigation = useOptionalNavigation()
  if (!navigation) throw new Error('useNavigation needs a NavigationProvider around it')
  return navigation
}

export const useIsNavigating = (): boolean => use(NavigationPendingContext)
