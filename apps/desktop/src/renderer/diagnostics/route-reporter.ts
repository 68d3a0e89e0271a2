import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import type { RendererRoute } from '@quorvel/core/desktop/bridge.ts'
import { bucketDiagnosticPath, setDiagnosticRoute } from '@quorvel/core/diagnostics/diagnostic-route.ts'
import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import { useEffect } from 'react'
import { useActiveTabUrl, useTabStore } from '../tabs/store/tab-store.ts'
import { useWindowOverlayStore, type WindowOverlayState } from '../content/window-overlay-store.ts'

function overlayPath(overlay: WindowOverlayState): string {
  if (overlay.type === 'new-workspace') return paths.newWorkspace()
  if (overlay.type === 'onboarding') return paths.onboarding()
  return overlay.invitationId ? paths.invite(overlay.invitationId) : paths.invitations()
}

/** Returns the route template of the current page, so that diagnostics contain no workspace names or ids. */
export function resolveSurface(
  isSignedIn: boolean,
  overlay: WindowOverlayState | null,
  activeWorkspaceSlug: string | null,
  activeTabUrl: string | undefined,
): RendererRoute {
  if (!isSignedIn) return { surface: 'login', path: '/login' }
  if (overlay) return { surface: 'overlay', path: bucketDiagnosticPath(overlayPath(overlay)) }
  return { surface: 'tab', path: activeWorkspaceSlug && activeTabUrl ? bucketDiagnosticPath(activeTabUrl) : '/' }
}

/** Stores the route for crash reports. */
export function reportRoute({ surface, path }: RendererRoute): void {
  setDiagnosticRoute(path)
  window.desktopAPI?.setRendererRouteContext({ surface, path })
}

export function DiagnosticRouteReporter(): null {
  const isSignedIn = useAuthStore((state) => state.user !== null)
  const overlay = useWindowOverlayStore((state) => state.overlay)
  const slug = useTabStore((state) => state.activeWorkspaceSlug)
  const { surface, path } = resolveSurface(isSignedIn, overlay, slug, useActiveTabUrl())
  // Compared as strings, so navigating within one template reports nothing.
  useEffect(() => reportRoute({ surface, path }), [surface, path])
  return null
}
