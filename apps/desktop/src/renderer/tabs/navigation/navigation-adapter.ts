import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import { searchParamsOfSuffix, splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import { pageKey, type NavigationAdapter } from '@quorvel/views/navigation/navigation-adapter.ts'
import { askBeforeDiscarding } from '@quorvel/ui/lib/typed-text.ts'
import { flushSync } from 'react-dom'
import { parseIssueWindowPath } from '../../../shared/issue-window.ts'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'
import { canonicalResourceKey, resourceKeyForUrl } from '../store/tab-url-identity.ts'
import { leaveOverlay, useWindowOverlayStore, type WindowOverlayState } from '../../content/window-overlay-store.ts'
import { openWorkspaceInNewWindow, otherWindowWorkspaces } from '../../content/window-workspaces.ts'

const INVITE = paths.invite('')

/** Returns the overlay for a path, undefined if the path has none, or null for an invitation with an invalid id. */
function overlayFor(path: string): WindowOverlayState | null | undefined {
  if (path === paths.newWorkspace()) return { type: 'new-workspace' }
  if (path === paths.onboarding()) return { type: 'onboarding' }
  if (path === paths.invitations()) return { type: 'invitations' }
  if (!path.startsWith(INVITE) || workspaceSlugForPath(path) !== null) return undefined
  try {
    const invitationId = decodeURIComponent(path.slice(INVITE.length))
    return invitationId ? { type: 'invitations', invitationId } : undefined
  } catch {
    return null
  }
}

/**
 * Opens the overlay for a path such as an invitation. The tabs below stay unchanged. Any other path closes an open
 * overlay.
 */
export function tryRouteToOverlay(path: string): boolean {
  const overlay = overlayFor(path)
  const overlays = useWindowOverlayStore.getState()
  if (overlay) overlays.open(overlay)
  else if (overlay === undefined && overlays.overlay) overlays.close()
  return overlay !== undefined
}

const focusWorkspaceWindow = (slug: string, path: string, navigate: boolean): boolean =>
  window.desktopAPI?.focusWorkspaceWindow(slug, path, { navigate }) ?? false

/**
 * Whether the path has a query or anchor. A tab that already shows the page must then be navigated to it explicitly.
 */
const namesPlace = (path: string): boolean => splitTabUrl(path).suffix !== ''

interface ShowPathOptions {
  /** Whether a tab that already shows the page is navigated to the exact path. */
  exact?: boolean | undefined
}

/**
 * Shows a path in this window: in the tab that has its page, or else in a new one. Switches to the path's workspace, and
 * closes an overlay that would cover the tab.
 */
export function showPath(path: string, { exact = namesPlace(path) }: ShowPathOptions = {}): void {
  const slug = workspaceSlugForPath(path)
  if (slug === null) return
  const tabs = useTabStore.getState()
  const show = () => {
    if (slug === tabs.activeWorkspaceSlug) tabs.openTab(path, '', { activate: true })
    else tabs.switchWorkspace(slug, path)
    if (!exact || getActiveTab(useTabStore.getState())?.url === path) return
    // Renders the tab's own page first, because navigating may ask about its unsaved text.
    flushSync(() => {})
    tabs.navigateActiveSession(path)
  }
  leaveOverlay(() => {
    useWindowOverlayStore.getState().close()
    // Switching to another workspace closes the pages in the background, so their unsaved text is asked about too.
    if (slug === tabs.activeWorkspaceSlug || !askBeforeDiscarding(show, 'workspace')) show()
  })
}

/** Shows the path in the window that has its workspace, or switches this window to that workspace. */
function tryRouteToOtherWorkspace(path: string, { exact = namesPlace(path) }: ShowPathOptions = {}): boolean {
  const slug = workspaceSlugForPath(path)
  if (slug === null || slug === useTabStore.getState().activeWorkspaceSlug) return false
  if (!focusWorkspaceWindow(slug, path, exact)) showPath(path, { exact })
  return true
}

/** A pinned tab keeps its page, so other pages open in a new tab. */
function tryRouteToPinnedNewTab(path: string): boolean {
  const tabs = useTabStore.getState()
  const tab = getActiveTab(tabs)
  if (!tab?.pinned) return false
  const { issueAliases } = tabs.byWorkspace[tabs.activeWorkspaceSlug!]!
  const keyOf = (url: string) => canonicalResourceKey(resourceKeyForUrl(url), issueAliases)
  if (keyOf(path) === keyOf(tab.url)) return false
  showPath(path)
  return true
}

function push(path: string): void {
  if (path === paths.login()) return useAuthStore.getState().logout()
  if (tryRouteToOverlay(path) || path === getActiveTab(useTabStore.getState())?.url) return undefined
  if (tryRouteToOtherWorkspace(path) || tryRouteToPinnedNewTab(path)) return undefined
  return useTabStore.getState().navigateActiveSession(path)
}

function replace(path: string): void {
  if (tryRouteToOverlay(path) || tryRouteToOtherWorkspace(path)) return
  useTabStore.getState().navigateActiveSession(path, { replace: true })
}

/** A pinned tab keeps its page. */
function navigateTab(tabId: string, page: string, path: string, options?: { replace?: boolean }): void {
  const tabs = useTabStore.getState()
  const tab = Object.values(tabs.byWorkspace)
    .flatMap((group) => group.tabs)
    .find(({ id }) => id === tabId)
  if (!tab || tab.pinned) return
  const { pathname, suffix } = splitTabUrl(tab.url)
  if (pageKey(pathname, searchParamsOfSuffix(suffix).toString()) === page) tabs.navigateSession(tabId, path, options)
}

function openInNewTab(path: string, title = '', options: { activate?: boolean } = {}): void {
  if (!tryRouteToOtherWorkspace(path, { exact: false })) useTabStore.getState().openTab(path, title, options)
}

function openIssueInNewWindow(path: string, title = ''): void {
  if (parseIssueWindowPath(path)) void window.desktopAPI?.openIssueWindow({ path, title })
}

/** The navigation functions of a main window. They only change the tab store, which the router follows. */
export const tabNavigation = {
  push: (path) => leaveOverlay(() => push(path)),
  replace: (path) => leaveOverlay(() => replace(path)),
  back: () => useTabStore.getState().goBack(),
  forward: () => useTabStore.getState().goForward(),
  canGoBack: () => (getActiveTab(useTabStore.getState())?.history.index ?? 0) > 0,
  openInNewTab,
  navigateTab,
  openWorkspaceInNewWindow,
  openIssueInNewWindow,
  workspacesInOtherWindows: otherWindowWorkspaces,
} satisfies Partial<NavigationAdapter>

/** Opens the exact URL of an external link, including the comment or chat session in it. */
export function routeIssueDeepLinkPath(path: string): void {
  if (!tryRouteToOtherWorkspace(path, { exact: true })) showPath(path, { exact: true })
}
