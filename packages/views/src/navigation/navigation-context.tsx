import { setWorkspaceListCache } from '@quorvel/core/paths/known-workspaces.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useQueryClient } from '@tanstack/react-query'
import { createContext, use, useCallback, useMemo, useState, useTransition, type ReactNode } from 'react'
import { toast } from 'sonner'
import { shallow } from 'zustand/shallow'
import {
  pageKey,
  type NavigationActions,
  type NavigationAdapter,
  type NavigationPlace,
  type PageActions,
} from './navigation-adapter.ts'

/** `useNavigation` returns the actions together with the location. */
type Navigation = PageActions & NavigationPlace

const NavigationContext = createContext<Navigation | null>(null)
/** In the frame around the page, these keep their identity. In pages and dialogs they are those of the open page. */
const NavigationActionsContext = createContext<PageActions | null>(null)
const PageActionsContext = createContext<PageActions | null>(null)
export const NavigationPendingContext = createContext(false)
/** Counts pending loads: call it with +1 when a screen starts loading its target, and with -1 when that has finished. */
export const NavigationPendingReportContext = createContext<(delta: number) => void>(() => {})

/** Whether the caller is handling a click or a key, not the answer to a request. */
const isUserInput = () => window.event instanceof UIEvent

/** Binds the window's actions to a page. */
function usePageActions(actions: PageActions, tabId: string | undefined, page: string): PageActions {
  const { t } = useT('common')
  const open = useLatest({ tabId, page })
  return useMemo(() => {
    const isPageOpen = () => open.current.tabId === tabId && open.current.page === page
    const show = (path: string) =>
      actions.openInNewTab ? actions.openInNewTab(path, undefined, { activate: true }) : actions.push(path)
    const navigate = (path: string, replace: boolean, otherwise?: string) => {
      if (isPageOpen() || isUserInput()) return replace ? actions.replace(path) : actions.push(path)
      if (tabId !== undefined) actions.navigateTab?.(tabId, page, path, { replace })
      if (otherwise !== undefined)
        toast.success(otherwise, { action: { label: t(($) => $.open), onClick: () => show(path) } })
      return undefined
    }
    return {
      ...actions,
      push: (path, otherwise) => navigate(path, false, otherwise),
      replace: (path, otherwise) => navigate(path, true, otherwise),
      back: () => {
        if (isPageOpen() || isUserInput()) actions.back()
      },
      isPageOpen,
    }
  }, [actions, tabId, page, open, t])
}

export function NavigationProvider({ value, children }: { value: NavigationAdapter; children: ReactNode }) {
  const [isMoving, startTransition] = useTransition()
  const [pending, setPending] = useState(0)
  const report = useCallback((delta: number) => setPending((count) => Math.max(0, count + delta)), [])
  const { tabId, pathname, searchParams, hash, ...given } = value
  // The actions keep their identity when the location changes, so that links don't rerender on every navigation.
  const [held, setHeld] = useState<NavigationActions>(given)
  if (!shallow(held, given)) setHeld(given)
  const windowActions = useMemo<PageActions>(
    () => ({
      ...held,
      push: (path) => startTransition(() => held.push(path)),
      replace: (path) => startTransition(() => held.replace(path)),
      isPageOpen: () => true,
    }),
    [held],
  )
  const pageActions = usePageActions(windowActions, tabId, pageKey(pathname, searchParams.toString()))
  const navigation = useMemo<Navigation>(
    () => ({ ...pageActions, tabId, pathname, searchParams, hash }),
    [pageActions, tabId, pathname, searchParams, hash],
  )
  // Set during render, because screens below already parse paths in their first render.
  setWorkspaceListCache(useQueryClient())
  return (
    <NavigationActionsContext value={windowActions}>
      <PageActionsContext value={pageActions}>
        <NavigationContext value={navigation}>
          <NavigationPendingReportContext value={report}>
            <NavigationPendingContext value={isMoving || pending > 0}>{children}</NavigationPendingContext>
          </NavigationPendingReportContext>
        </NavigationContext>
      </PageActionsContext>
    </NavigationActionsContext>
  )
}

/**
 * Gives the page at `pathname` its own address and actions. The window's address moves on at once, while this page
 * stays until the next one has loaded, or stays in a tab in the background: without this it would take the next page's
 * record id for its own.
 */
export function PageNavigation({ pathname, children }: { pathname: string; children: ReactNode }) {
  const navigation = useNavigation()
  const actions = provided(use(PageActionsContext))
  const [last, setLast] = useState({ navigation, actions })
  const isCurrent = navigation.pathname === pathname && navigation.tabId === last.navigation.tabId
  if (isCurrent && last.navigation !== navigation) setLast({ navigation, actions })
  const isLeft = !isCurrent && last.navigation.pathname === pathname
  const shown = isLeft ? last : { navigation, actions }
  return (
    <NavigationActionsContext value={shown.actions}>
      <NavigationContext value={shown.navigation}>{children}</NavigationContext>
    </NavigationActionsContext>
  )
}

/** Gives dialogs, which are rendered outside the page, the actions of the open page. */
export function DialogNavigation({ children }: { children: ReactNode }) {
  return <NavigationActionsContext value={use(PageActionsContext)}>{children}</NavigationActionsContext>
}

/** For components that also render outside a `NavigationProvider`. Stable across navigations. */
export const useOptionalNavigationActions = (): PageActions | null => use(NavigationActionsContext)

/** Like `useOptionalNavigationActions`, plus the current location. Rerenders on every navigation. */
export const useOptionalNavigation = (): Navigation | null => use(NavigationContext)

function provided<Value>(value: Value | null): Value {
  if (!value) throw new Error('Navigation needs a NavigationProvider around it')
  return value
}

/** Rerenders on every navigation. Components that only navigate use `useNavigationActions` instead. */
export const useNavigation = (): Navigation => provided(use(NavigationContext))

export const useNavigationActions = (): PageActions => provided(use(NavigationActionsContext))

export const useIsNavigating = (): boolean => use(NavigationPendingContext)
