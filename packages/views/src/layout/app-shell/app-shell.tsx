import { DOCS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useSidebarSafe } from '@quorvel/ui/components/sidebar.tsx'
import { createContext, use, useCallback, useEffect, useMemo, useRef, useState, type ReactNode } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { spaceForPath, type Space } from '../space-for-path.ts'
import { useSpacePeek } from './use-space-peek.ts'

/** The others show a list column of their own. */
export const PANEL_SPACES: readonly Space[] = ['work', 'docs', 'team', 'autopilots']

export interface AppShell {
  /** The space of the page on show. */
  space: Space | null
  hasPanel: boolean
  /** Of the list column, in a space without a panel. */
  listCollapsed: boolean
  setListCollapsed: (collapsed: boolean) => void
  /** Folds or opens whichever left column the page has. */
  toggleNav: () => void
  navCollapsed: boolean
  /** Where a link to a space leads: to where the person was in it, or from inside it to its start. */
  spaceHref: (target: Space, home: string) => string
  peekSpace: Space | null
  requestPeek: (space: Space) => void
  holdPeek: () => void
  releasePeek: () => void
  closePeek: () => void
}

const AppShellContext = createContext<AppShell | null>(null)

export const useAppShell = (): AppShell | null => use(AppShellContext)

interface AppShellProviderProps {
  /** What the page area shows; it stays behind while the next page loads. */
  renderedPathname?: string
  children: ReactNode
}

export function AppShellProvider({ renderedPathname, children }: AppShellProviderProps) {
  const { pathname, searchParams } = useNavigation()
  const query = searchParams.toString()
  const sidebar = useSidebarSafe()
  const hasDocs = useFeatureEnabled(DOCS_V1_FLAG, false)
  const [listCollapsed, setListCollapsed] = useState(false)

  const goingTo = spaceForPath(pathname)
  const space = renderedPathname === undefined ? goingTo : spaceForPath(renderedPathname)
  const hasPanel = space !== null && PANEL_SPACES.includes(space) && (space !== 'docs' || hasDocs)
  const spaceHref = useSpaceMemory(pathname, query, goingTo)
  const peek = useSpacePeek(`${renderedPathname ?? pathname}?${query}`)

  const isCompact = sidebar?.isCompact ?? false
  const isPanelOpen = sidebar?.open ?? true
  const hasListColumn = space !== null && !hasPanel
  const isCollapsed = hasListColumn ? listCollapsed : !isPanelOpen
  const { closePeek } = peek
  const toggleNav = useCallback(() => {
    if (!sidebar || sidebar.isCompact) {
      sidebar?.toggleSidebar()
      return
    }
    // Both at once: the next space is to look as the person left this one.
    sidebar.setOpen(isCollapsed)
    setListCollapsed(!isCollapsed)
    closePeek() // or it would be back when the column folds again
  }, [sidebar, isCollapsed, closePeek])

  const navCollapsed = !isCompact && isCollapsed
  const shell = useMemo<AppShell>(
    () => ({ space, hasPanel, listCollapsed, setListCollapsed, toggleNav, navCollapsed, spaceHref, ...peek }),
    [space, hasPanel, listCollapsed, toggleNav, navCollapsed, spaceHref, peek],
  )
  return <AppShellContext value={shell}>{children}</AppShellContext>
}

/** Remembers the last address in each space of each workspace, until the window closes. */
function useSpaceMemory(pathname: string, query: string, space: Space | null): AppShell['spaceHref'] {
  const visited = useRef(new Map<string, string>())
  const [slug = ''] = segmentsOf(pathname)
  useEffect(() => {
    if (space && slug) visited.current.set(`${slug}/${space}`, query ? `${pathname}?${query}` : pathname)
  }, [pathname, query, space, slug])
  return useCallback(
    (target, home) => (target === space ? home : (visited.current.get(`${slug}/${target}`) ?? home)),
    [space, slug],
  )
}
