/*
 * Supplies the components of a window with the address of the active tab and the functions that
 * change it. The functions are built once, while the address parts are derived again whenever the
 * tab or its address changes. Both are merged into one context value.
 */
import { searchParamsOfSuffix, splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import type { NavigationActions, NavigationAdapter } from '@quorvel/views/navigation/navigation-adapter.ts'
import { NavigationProvider } from '@quorvel/views/navigation/navigation-context.tsx'
import { useMemo, useState, type ReactNode } from 'react'
import { startingRuntimeConfig } from '../../root/use-runtime-config.ts'
import { useActiveTabIdentity, useActiveTabUrl } from '../store/tab-store.ts'
import { tabNavigation } from './navigation-adapter.ts'

/** Returns the web address of the current server. Must only be called where the configuration is known to be valid. */
export function requireRuntimeAppUrl(): string {
  const result = startingRuntimeConfig()
  if (!result.ok) throw new Error('There is no runtime configuration to take the web address from')
  return result.config.appUrl
}

/** Provides navigation to all components of a main window. */
export function DesktopNavigationProvider({ children }: { children: ReactNode }) {
  // The initializer runs on mount, so the server's address must be known by then or rendering
  // throws. Later renders reuse the same functions.
  const [actions] = useState<NavigationActions>(() => {
    const appUrl = requireRuntimeAppUrl()
    return { ...tabNavigation, getShareableUrl: (path) => appUrl + path }
  })
  const url = useActiveTabUrl() ?? '/'
  const { tabId } = useActiveTabIdentity()
  const adapter = useMemo<NavigationAdapter>(() => {
    const { pathname, suffix } = splitTabUrl(url)
    // The suffix holds the query and the anchor: "?tab=tokens#name" has its "#" at 11, which gives
    // the hash "#name".
    const hashAt = suffix.indexOf('#')
    return {
      ...actions,
      tabId,
      pathname,
      searchParams: searchParamsOfSuffix(suffix),
      hash: hashAt < 0 ? '' : suffix.slice(hashAt),
    }
  }, [actions, tabId, url])
  return <NavigationProvider value={adapter}>{children}</NavigationProvider>
}
