import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { getCurrentSlug, subscribeToCurrentSlug } from '@quorvel/core/platform/workspace-identity.ts'
import { SidebarProvider } from '@quorvel/ui/components/sidebar.tsx'
import { ActorProfileLinks } from '@quorvel/views/actors/actor-avatar-profile-link.tsx'
import { FloatingChat } from '@quorvel/views/chat/floating-chat.tsx'
import { DevToolbar } from '@quorvel/views/dev-toolbar/dev-toolbar.tsx'
import { AppShellProvider } from '@quorvel/views/layout/app-shell/app-shell.tsx'
import { AppBottomBar } from '@quorvel/views/frame/bottom-bar/app-bottom-bar.tsx'
import { GlobalShortcuts } from '@quorvel/views/frame/global-shortcuts/global-shortcuts.tsx'
import { RouteDataPrefetch } from '@quorvel/views/frame/prefetch/route-data-prefetch.tsx'
import { AppRail } from '@quorvel/views/frame/rail/app-rail.tsx'
import { CompactNavSheet } from '@quorvel/views/frame/space-panel/compact-nav-sheet.tsx'
import { NavigationProgress } from '@quorvel/views/frame/space-panel/navigation-progress.tsx'
import { ModalRegistry } from '@quorvel/views/modals/modal-registry.tsx'
import { SourceBackfillModal } from '@quorvel/views/onboarding/source-backfill-modal.tsx'
import { SearchCommand } from '@quorvel/views/search/search-command.tsx'
import { StarPrompt } from '@quorvel/views/whats-new/star-prompt.tsx'
import { WhatsNewDeck } from '@quorvel/views/whats-new/whats-new-deck.tsx'
import { useWorkspaceList } from '@quorvel/views/workspace/use-workspace-list.ts'
import { useEffect, useSyncExternalStore, type ReactNode } from 'react'
import { toast } from 'sonner'
import { DesktopInboxBridge } from '../bridges/inbox-bridge.ts'
import { useInternalLinkHandler } from '../bridges/internal-links.ts'
import { WorkspaceIdMemory } from '../content/first-page-data.ts'
import { WindowOverlay } from '../content/window-overlay.tsx'
import { useWindowOverlayStore } from '../content/window-overlay-store.ts'
import { DesktopNavigationProvider } from '../tabs/navigation/navigation-adapter-provider.tsx'
import { TabContent } from '../tabs/navigation/tab-coordinator-host.tsx'
import { useNavigationInputBindings } from '../tabs/navigation/tab-history.ts'
import { MainCanvas } from './main-canvas.tsx'
import { MainTopBar } from './main-top-bar.tsx'
import { useNativeNavigationGestures } from './native-navigation-gestures.ts'
import { useRenderedRouteStore } from './rendered-route-store.ts'
import { WindowToolbar } from './window-toolbar.tsx'

/** The slug of the current workspace, or null until it is found in the user's list. */
function useShellSlug(): string | null {
  const current = useSyncExternalStore(subscribeToCurrentSlug, getCurrentSlug)
  const isSignedIn = useAuthStore((state) => state.user !== null)
  const { workspaces } = useWorkspaceList({ enabled: isSignedIn })
  return workspaces.some(({ slug }) => slug === current) ? current : null
}

/** Closes toasts with a button, such as "Undo", which only works in the workspace where the toast appeared. */
function closeToastsWithButton(): void {
  for (const shown of toast.getToasts()) if ('action' in shown && shown.action) toast.dismiss(shown.id)
}

/** The signed-in window: navigation, tabs, dialogs and the page of the active tab. */
export function DesktopShell() {
  const slug = useShellSlug()
  useEffect(() => subscribeToCurrentSlug(closeToastsWithButton), [])
  useInternalLinkHandler()
  useNativeNavigationGestures()
  useNavigationInputBindings()
  return (
    <DesktopNavigationProvider>
      <WorkspaceSlugProvider slug={slug}>
        <DesktopInboxBridge />
        <ActorProfileLinks>
          <WindowFrame hasWorkspace={slug !== null} />
          {slug !== null && (
            <>
              <WorkspaceIdMemory />
              <ModalRegistry />
              <WorkspaceSearch />
            </>
          )}
        </ActorProfileLinks>
        <WindowOverlay />
        <DevToolbar />
      </WorkspaceSlugProvider>
    </DesktopNavigationProvider>
  )
}

/** A separate component, so that navigation re-renders only the consumers of the shell context, not the whole frame. */
function RenderedShell({ children }: { children: ReactNode }) {
  const renderedPathname = useRenderedRouteStore((state) => state.pathname)
  return <AppShellProvider renderedPathname={renderedPathname}>{children}</AppShellProvider>
}

/** `SearchCommand` also handles the shortcuts of the open issue, which must not work while an overlay covers the issue. */
function WorkspaceSearch() {
  const hasOverlay = useWindowOverlayStore(({ overlay }) => overlay !== null)
  return !hasOverlay && <SearchCommand />
}

function WindowFrame({ hasWorkspace }: { hasWorkspace: boolean }) {
  const hasOverlay = useWindowOverlayStore(({ overlay }) => overlay !== null)
  return (
    <SidebarProvider
      hasExternalTrigger
      // Excludes everything below the overlay from keyboard focus and screen readers.
      inert={hasOverlay}
      className="h-dvh bg-app-shell in-data-backdrop:bg-transparent"
    >
      <RenderedShell>
        <RouteDataPrefetch>
          {hasWorkspace && (
            <>
              {!hasOverlay && <GlobalShortcuts />}
              <WindowToolbar />
              {/* The space that the window toolbar covers. */}
              <AppRail topSlot={<div className="h-10 flex-none" />} className="hidden pt-[7px] md:flex" />
              <CompactNavSheet />
            </>
          )}
          <div className="flex min-w-0 flex-1 flex-col">
            <MainTopBar railMounted={hasWorkspace} />
            <MainCanvas railMounted={hasWorkspace} showWorkspaceLoading={!hasWorkspace}>
              <NavigationProgress />
              {/* The page is rendered even without a workspace, because it is what sets the current one. */}
              <TabContent />
              {hasWorkspace && (
                <>
                  <FloatingChat />
                  <StarPrompt />
                  <WhatsNewDeck />
                  {/* Outside the tab's page, because it would otherwise ask again in each tab. */}
                  {!hasOverlay && <SourceBackfillModal />}
                </>
              )}
            </MainCanvas>
            {hasWorkspace && <AppBottomBar />}
          </div>
        </RouteDataPrefetch>
      </RenderedShell>
    </SidebarProvider>
  )
}
