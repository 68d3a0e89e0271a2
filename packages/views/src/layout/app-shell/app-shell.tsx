import { DOCS_V1_FLAG, useFeatureEnabled } from '@quorvel/core/config/feature-flags.ts'
import { segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useSidebarSafe } from '@quorvel/ui/components/sidebar.tsx'
import { createContext, use, useCallback, useEffect, useMemo, useRef, useState, type ReactNode } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { spaceForPath, type Space } from '../space-for-path.ts'
import { useSpacePeek } from './use-space-peek.ts'

/** Spaces with a navigation panel. Pages of the other spaces have a list column of their own. */
export const PANEL_SPACES: readonly Space[] = ['work', 'docs', 'team', 'autopilots']

export interface AppShell {
  /** The space of the current page. */
  space: Space | null
  hasPanel: boolean
  /** Whether the list column is collapsed. Only used in spaces without a navigation panel. */
  listCollapsed: boolean
  setListCollapsed: (collapsed: boolean) => void
  /** Collapses or expands the page's left column. */
  toggleNav: () => void
  navCollapsed: boolean
  /** The target of a link to a space: its last visited page, or its start page if the space is already open. */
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
  /** The path of the rendered page. It lags behind the address while the next page loads. */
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
  // `SidebarProvider` opens the panel when the window becomes wide. The list column then opens too.
  useEffect(() => {
    if (isPanelOpen) setListCollapsed(false)
  }, [isPanelOpen])
  const hasListColumn = space !== null && !hasPanel
  const isCollapsed = hasListColumn ? listCollapsed : !isPanelOpen
  const { closePeek } = peek
  const toggleNav = useCallback(() => {
    if (!sidebar || sidebar.isCompact) {
      sidebar?.toggleSidebar()
      return
    }
    // Update the navigation panel and the list column together, so that the column has the same state in all spaces.
    sidebar.setOpen(isCollapsed)
    setListCollapsed(!isCollapsed)
    closePeek() // otherwise the preview would reappear when the column collapses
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
