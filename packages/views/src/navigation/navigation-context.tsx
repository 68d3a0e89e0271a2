import { setWorkspaceListCache } from '@quorvel/core/paths/known-workspaces.ts'
import { useQueryClient } from '@tanstack/react-query'
import { createContext, use, useCallback, useMemo, useState, useTransition, type ReactNode } from 'react'
import { shallow } from 'zustand/shallow'
import type { NavigationActions, NavigationAdapter } from './navigation-adapter.ts'

const NavigationContext = createContext<NavigationAdapter | null>(null)
const NavigationActionsContext = createContext<NavigationActions | null>(null)
export const NavigationPendingContext = createContext(false)
/** Counts pending loads: call it with +1 when a screen starts loading its target, and with -1 when that has finished. */
export const NavigationPendingReportContext = createContext<(delta: number) => void>(() => {})

export function NavigationProvider({ value, children }: { value: NavigationAdapter; children: ReactNode }) {
  const [isMoving, startTransition] = useTransition()
  const [pending, setPending] = useState(0)
  const report = useCallback((delta: number) => setPending((count) => Math.max(0, count + delta)), [])
  const { pathname, searchParams, hash, ...given } = value
  // The actions keep their identity when the location changes, so that links don't rerender on every navigation.
  const [held, setHeld] = useState<NavigationActions>(given)
  if (!shallow(held, given)) setHeld(given)
  const actions = useMemo<NavigationActions>(
    () => ({
      ...held,
      push: (path) => startTransition(() => held.push(path)),
      replace: (path) => startTransition(() => held.replace(path)),
    }),
    [held],
  )
  const adapter = useMemo<NavigationAdapter>(
    () => ({ ...actions, pathname, searchParams, hash }),
    [actions, pathname, searchParams, hash],
  )
  // Set during render, because screens below already parse paths in their first render.
  setWorkspaceListCache(useQueryClient())
  return (
    <NavigationActionsContext value={actions}>
      <NavigationContext value={adapter}>
        <NavigationPendingReportContext value={report}>
          <NavigationPendingContext value={isMoving || pending > 0}>{children}</NavigationPendingContext>
        </NavigationPendingReportContext>
      </NavigationContext>
    </NavigationActionsContext>
  )
}

/**
 * Gives the page at `pathname` its own address. The window's address moves on at once, while this page stays until the next one
 * has loaded: without this it would take the next page's record id for its own.
 */
export function PageNavigation({ pathname, children }: { pathname: string; children: ReactNode }) {
  const current = useNavigation()
  const [last, setLast] = useState(current)
  const isCurrent = current.pathname === pathname
  if (isCurrent && last !== current) setLast(current)
  const isLeft = !isCurrent && last.pathname === pathname
  return <NavigationContext value={isLeft ? last : current}>{children}</NavigationContext>
}

/** For components that also render outside a `NavigationProvider`. Stable across navigations. */
export const useOptionalNavigationActions = (): NavigationActions | null => use(NavigationActionsContext)

/** Like `useOptionalNavigationActions`, plus the current location. Rerenders on every navigation. */
export const useOptionalNavigation = (): NavigationAdapter | null => use(NavigationContext)

function provided<Value>(value: Value | null): Value {
  if (!value) throw new Error('Navigation needs a NavigationProvider around it')
  return value
}

/** Rerenders on every navigation. Components that only navigate use `useNavigationActions` instead. */
export const useNavigation = (): NavigationAdapter => provided(use(NavigationContext))

export const useNavigationActions = (): NavigationActions => provided(use(NavigationActionsContext))

export const useIsNavigating = (): boolean => use(NavigationPendingContext)
