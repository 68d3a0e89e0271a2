import type { IssueWindowContext } from '@quorvel/core/desktop/bridge.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { QuorvelIcon } from '@quorvel/ui/components/quorvel-icon.tsx'
import { WorkspacePresencePrefetch } from '@quorvel/views/agents/workspace-presence-prefetch.tsx'
import { ModalRegistry } from '@quorvel/views/modals/modal-registry.tsx'
import { VoiceWorkspaceWords } from '@quorvel/views/voice/voice-workspace-words.tsx'
import { useWorkspaceList } from '@quorvel/views/workspace/use-workspace-list.ts'
import { useState } from 'react'
import { createMemoryRouter, RouterProvider, useNavigate, useParams } from 'react-router'
import { useSlugChanges } from '../content/use-slug-changes.ts'
import { DesktopAuthRecoveryPage } from '../sign-in/auth-recovery-page.tsx'
import { DocumentTitleSync } from '../routes/document-title-sync.ts'
import { IssueWindowFrame, IssueWindowRouteError, IssueWindowUnavailable } from './issue-window-frame.tsx'
import { IssueWindowNavigationProvider } from './issue-window-navigation.tsx'

export const IssueDetailPage = lazyComponent(() => import('@quorvel/views/issues/screens/issue-detail.tsx'))

/** A window for a single issue, with its own navigation history. */
export function IssueWindow({ context: { path } }: { context: IssueWindowContext }) {
  const [router] = useState(() =>
    createMemoryRouter(
      [
        {
          path: ':workspaceSlug/issues/:id',
          element: <IssueWindowRoute />,
          errorElement: <IssueWindowRouteError />,
        },
      ],
      { initialEntries: [path] },
    ),
  )
  return <RouterProvider router={router} />
}

function IssueWindowRoute() {
  const { workspaceSlug: slug, id } = useParams()
  const navigate = useNavigate()
  const isSignedIn = useAuthStore((state) => state.user !== null)
  const { workspaces, ready, unavailable, isFetching, refetch } = useWorkspaceList({
    enabled: isSignedIn && slug !== undefined,
  })
  useSlugChanges(workspaces, (from, to) => {
    if (from === slug) void navigate(`/${to}/issues/${id}`, { replace: true })
  })
  const workspace = workspaces.find((each) => each.slug === slug)
  // Set during render, because the issue page reads it in its first render.
  if (workspace) setCurrentWorkspace(workspace.slug, workspace.id)

  if (unavailable) return <DesktopAuthRecoveryPage isRetrying={isFetching} onRetry={() => void refetch()} />
  if (!ready)
    return (
      <IssueWindowFrame>
        <div className="grid h-full place-items-center pb-12">
          <QuorvelIcon mode="think" size={40} />
        </div>
      </IssueWindowFrame>
    )
  if (!workspace) return <IssueWindowUnavailable />
  return (
    <WorkspaceSlugProvider slug={workspace.slug}>
      <IssueWindowNavigationProvider>
        <DocumentTitleSync />
        <WorkspacePresencePrefetch />
        <VoiceWorkspaceWords />
        <IssueWindowFrame pageOwnsTitleBar>
          <IssueDetailPage onDelete={() => window.desktopAPI?.closeWindow()} />
        </IssueWindowFrame>
        <ModalRegistry />
      </IssueWindowNavigationProvider>
    </WorkspaceSlugProvider>
  )
}
