import { paths } from '@quorvel/core/paths/workspace-paths.ts'
import { useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { workspaceListOptions } from '@quorvel/core/workspace/workspace-list.ts'
import { useQuery } from '@tanstack/react-query'
import { useOptionalNavigationActions } from '../../navigation/navigation-context.tsx'
import type { PreviewState } from './preview-state.ts'

/**
 * Returns a function that opens the file on its own page. Returns undefined if that isn't possible. `address` is the
 * current query and fragment of an HTML file.
 */
export function useOpenPreviewInNewTab(
  { kind, attachmentId, workspaceId, filename }: PreviewState,
  address = '',
): (() => void) | undefined {
  const currentSlug = useWorkspaceSlug()
  const currentId = useWorkspaceId()
  const navigation = useOptionalNavigationActions()
  // Only reads the cached list of workspaces, because a menu item must not wait for a request.
  const { data: workspaces } = useQuery({ ...workspaceListOptions(), enabled: false })
  const isElsewhere = workspaceId !== undefined && workspaceId !== currentId
  const slug =
    isElsewhere && workspaces ? workspaces.find(({ id }) => id === workspaceId)?.slug : (currentSlug ?? undefined)
  if (!kind || !attachmentId || !slug || !navigation) return undefined

  const query = [filename && `name=${encodeURIComponent(filename)}`, address && `loc=${encodeURIComponent(address)}`]
    .filter(Boolean)
    .join('&')
  const path = paths.workspace(slug).attachmentPreview(attachmentId) + (query && `?${query}`)
  return () => {
    if (navigation.openInNewTab) navigation.openInNewTab(path, filename, { activate: true })
    else window.open(navigation.getShareableUrl(path), '_blank', 'noopener,noreferrer')
  }
}
