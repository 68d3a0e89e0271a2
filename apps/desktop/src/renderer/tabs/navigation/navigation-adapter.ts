import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import { splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import type { NavigationAdapter } from '@quorvel/views/navigation/navigation-adapter.ts'
import { parseIssueWindowPath } from '../../../shared/issue-window.ts'
import { getActiveTab, useTabStore } from '../store/tab-store.ts'
import { canonicalResourceKey, resourceKeyForUrl } from '../store/tab-url-identity.ts'
import { useWindowOverlayStore, type WindowOverlayState } from '../../content/window-overlay-store.ts'
import { openWorkspaceInNewWindow, otherWindowWorkspaces } from '../../content/window-workspaces.ts'

const INVITE = paths.invite('')

/** Nothing for other paths, and null for an invitation that can't be read. */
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

/** Shows what comes before any workspace over the tabs, which stay as they are. Any other path clears the view to them. */
export function tryRouteToOverlay(path: string): boolean {
  const overlay = overlayFor(path)
  const overlays = useWindowOverlayStore.getState()
  if (overlay) overlays.open(overlay)
  else if (overlay === undefined && overlays.overlay) overlays.close()
  return overlay !== undefined
}

const focusWorkspaceWindow = (slug: string, path: string, navigate = false): boolean =>
  window.desktopAPI?.focusWorkspaceWindow(slug, path, { navigate }) ?? false

/** A tab that shows the page already keeps its address, so a selected row or an anchor has to be asked for. */
const namesPlace = (path: string): boolean => splitTabUrl(path).suffix !== ''

/** Hands a path to the window that shows its workspace, else brings the workspace into this one. */
function tryRouteToOtherWorkspace(path: string): boolean {
  const tabs = useTabStore.getState()
  const slug = workspaceSlugForPath(path)
  if (slug === null || slug === tabs.activeWorkspaceSlug) return false
  if (focusWorkspaceWindow(slug, path, namesPlace(path))) return true
  tabs.switchWorkspace(slug, path)
  if (namesPlace(path)) tabs.navigateActiveSession(path)
  return true
}

/** A pinned tab stays where it is. */
function tryRouteToPinnedNewTab(path: string): boolean {
  const tabs = useTabStore.getState()
  const tab = getActiveTab(tabs)
  if (!tab?.pinned) return false
  const { issueAliases } = tabs.byWorkspace[tabs.activeWorkspaceSlug!]!
  const keyOf = (url: string) => canonicalResourceKey(resourceKeyForUrl(url), issueAliases)
  if (keyOf(path) === keyOf(tab.url) || tabs.openTab(path, '', { activate: true }) === '') return false
  if (namesPlace(path)) tabs.navigateActiveSession(path)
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

function openInNewTab(path: string, title = '', options: { activate?: boolean } = {}): void {
  const tabs = useTabStore.getState()
  const slug = workspaceSlugForPath(path)
  if (slug === null || slug === tabs.activeWorkspaceSlug) tabs.openTab(path, title, options)
  else if (!focusWorkspaceWindow(slug, path)) tabs.switchWorkspace(slug, path)
}

function openIssueInNewWindow(path: string, title = ''): void {
  if (parseIssueWindowPath(path)) void window.desktopAPI?.openIssueWindow({ path, title })
}

/** Navigation in a window with tabs. Nothing here moves the router: it follows the active tab. */
export const tabNavigation = {
  push,
  replace,
  back: () => useTabStore.getState().goBack(),
  forward: () => useTabStore.getState().goForward(),
  canGoBack: () => (getActiveTab(useTabStore.getState())?.history.index ?? 0) > 0,
  openInNewTab,
  openWorkspaceInNewWindow,
  openIssueInNewWindow,
  workspacesInOtherWindows: otherWindowWorkspaces,
} satisfies Partial<NavigationAdapter>

/** Opens the exact address of a link from outside, with the comment or session that it names. */
export function routeIssueDeepLinkPath(path: string): void {
  const tabs = useTabStore.getState()
  const slug = workspaceSlugForPath(path)
  if (slug === null) return
  if (slug === tabs.activeWorkspaceSlug) tabs.openTab(path, '', { activate: true })
  else if (focusWorkspaceWindow(slug, path, true)) return
  else tabs.switchWorkspace(slug, path)
  tabs.navigateActiveSession(path)
}
