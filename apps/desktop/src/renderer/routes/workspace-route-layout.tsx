import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { getCurrentSlug, setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { isWorkspaceDeletePending } from '@quorvel/core/workspace/workspace-loss.ts'
import { WorkspacePresencePrefetch } from '@quorvel/views/agents/workspace-presence-prefetch.tsx'
import { VoiceWorkspaceWords } from '@quorvel/views/voice/voice-workspace-words.tsx'
import { useWorkspaceList } from '@quorvel/views/workspace/use-workspace-list.ts'
import { useEffect, useLayoutEffect, useState } from 'react'
import { Outlet, useParams } from 'react-router'
import { keepOwnWorkspace } from '../content/keep-own-workspace.ts'
import { DocumentTitleSync } from './document-title-sync.ts'

/** The layout that last set the current workspace. An older layout that unmounts later must not clear it. */
let owner: object | undefined

function takeCurrentWorkspace(layout: object, { slug, id }: Workspace): void {
  owner = layout
  setCurrentWorkspace(slug, id)
}

function leaveCurrentWorkspace(layout: object, slug: string | undefined): void {
  if (owner !== layout || getCurrentSlug() !== slug) return
  owner = undefined
  setCurrentWorkspace(null, null)
}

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

/**
 * Makes the workspace with this slug the current one while the caller is mounted. Returns undefined until it is known.
 */
export function useWorkspaceOnShow(slug: string | undefined): Workspace | undefined {
  const [self] = useState(() => ({}))
  const isSignedIn = useAuthStore((state) => state.user !== null)
  const { workspaces, ready } = useWorkspaceList({ enabled: isSignedIn })
  const workspace = workspaces.find((each) => each.slug === slug)
  const isLost = isSignedIn && ready && slug !== undefined && !workspace
  const wasSeen = useWorkspaceSeen(slug, workspace !== undefined)

  if (workspace && !isWorkspaceDeletePending(workspace.id)) takeCurrentWorkspace(self, workspace)

  useEffect(() => {
    // There is no address bar, so only a stored tab can lead to a workspace that the user doesn't have.
    if (isLost && !wasSeen) keepOwnWorkspace(workspaces)
  }, [isLost, wasSeen, workspaces])

  useEffect(() => {
    if (isLost && getCurrentSlug() === slug) setCurrentWorkspace(null, null)
  }, [isLost, slug])

  useLayoutEffect(() => () => leaveCurrentWorkspace(self, slug), [self, slug])
  return workspace
}

/** Sets the workspace from the URL's slug before any page below renders, because they all read its id synchronously. */
export function WorkspaceRouteLayout() {
  const workspace = useWorkspaceOnShow(useParams()['workspaceSlug'])
  const isLoading = useAuthStore((state) => state.isLoading)
  if (isLoading || !workspace) return null
  return (
    <WorkspaceSlugProvider slug={workspace.slug}>
      <DocumentTitleSync />
      <WorkspacePresencePrefetch />
      <VoiceWorkspaceWords />
      <Outlet />
    </WorkspaceSlugProvider>
  )
}
