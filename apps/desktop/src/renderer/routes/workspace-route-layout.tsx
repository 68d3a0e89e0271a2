import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { getCurrentSlug, setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { isWorkspaceDeletePending } from '@quorvel/core/workspace/workspace-loss.ts'
import { WorkspacePresencePrefetch } from '@quorvel/views/agents/workspace-presence-prefetch.tsx'
import { VoiceWorkspaceWords } from '@quorvel/views/voice/voice-workspace-words.tsx'
import { useWorkspaceList } from '@quorvel/views/workspace/use-workspace-list.ts'
import { useEffect, useLayoutEffect } from 'react'
import { Outlet, useParams } from 'react-router'
import { keepOwnWorkspace } from '../content/keep-own-workspace.ts'
import { DocumentTitleSync } from './document-title-sync.ts'

const seenSlugs = new Set<string>()

/**
 * Whether the window has already shown this workspace. If it is missing now, it was deleted while the user was looking
 * at it.
 */
function useWorkspaceSeen(slug: string | undefined, resolves: boolean): boolean {
  useEffect(() => {
    if (slug !== undefined && resolves) seenSlugs.add(slug)
  }, [slug, resolves])
  return slug !== undefined && seenSlugs.has(slug)
}

/** Makes the workspace with this slug the window's current one, before any page below reads its id. */
export function useWindowWorkspace(slug: string | undefined): void {
  const isSignedIn = useAuthStore((state) => state.user !== null)
  const { workspaces, ready } = useWorkspaceList({ enabled: isSignedIn })
  const workspace = workspaces.find((each) => each.slug === slug)
  const isLost = isSignedIn && ready && slug !== undefined && !workspace
  const wasSeen = useWorkspaceSeen(slug, workspace !== undefined)

  if (workspace && !isWorkspaceDeletePending(workspace.id)) setCurrentWorkspace(workspace.slug, workspace.id)

  useEffect(() => {
    // There is no address bar, so only a stored tab can lead to a workspace that the user doesn't have.
    if (isLost && !wasSeen) keepOwnWorkspace(workspaces)
  }, [isLost, wasSeen, workspaces])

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
