import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { getCurrentSlug, setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { isWorkspaceDeletePending } from '@quorvel/core/workspace/workspace-loss.ts'
import { WorkspacePresencePrefetch } from '@quorvel/views/agents/workspace-presence-prefetch.tsx'
import { VoiceWorkspaceWords } from '@quorvel/views/voice/voice-workspace-words.tsx'
import { useWorkspaceList } from '@quorvel/views/workspace/use-workspace-list.ts'
import { useEffect, useLayoutEffect } from 'react'
import { Outlet, useParams } from 'react-router'
import { DocumentTitleSync } from './document-title-sync.ts'

/** Makes the workspace with this slug the window's current one, before any page below reads its id. */
export function useSetCurrentWorkspace(slug: string | undefined): void {
  const isSignedIn = useAuthStore((state) => state.user !== null)
  const { workspaces, ready } = useWorkspaceList({ enabled: isSignedIn })
  const workspace = workspaces.find((each) => each.slug === slug)
  const isLost = isSignedIn && ready && slug !== undefined && !workspace

  if (workspace && !isWorkspaceDeletePending(workspace.id)) setCurrentWorkspace(workspace.slug, workspace.id)

  useEffect(() => {
    if (isLost && getCurrentSlug() === slug) setCurrentWorkspace(null, null)
  }, [isLost, slug])

  useLayoutEffect(
    () => () => {
      if (getCurrentSlug() === slug) setCurrentWorkspace(null, null)
    },
    [slug],
  )
}

export function WorkspaceRouteLayout() {
  const slug = useParams()['workspaceSlug']
  const isLoading = useAuthStore((state) => state.isLoading)
  const isSignedIn = useAuthStore((state) => state.user !== null)
  const { workspaces } = useWorkspaceList({ enabled: isSignedIn })
  if (isLoading || !workspaces.some((workspace) => workspace.slug === slug)) return null
  return (
    <WorkspaceSlugProvider slug={slug!}>
      <DocumentTitleSync />
      <WorkspacePresencePrefetch />
      <VoiceWorkspaceWords />
      <Outlet />
    </WorkspaceSlugProvider>
  )
}
