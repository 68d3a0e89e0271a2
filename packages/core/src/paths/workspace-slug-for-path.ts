import { isKnownWorkspace } from './known-workspaces.ts'
import { isReservedSlug } from './reserved-slugs.ts'
import { segmentsOf, splitTabUrl } from './tab-url.ts'
import { WORKSPACE_PAGES } from './workspace-pages.ts'

/** The first segments of the pages that a workspace has. */
export const workspaceRoutes: ReadonlySet<string> = new Set([
  ...Object.values(WORKSPACE_PAGES).map(({ segment }) => segment),
  'members',
  'attachments',
])

/**
 * The workspace that a path lies in. A workspace that got its name before the name was reserved keeps working: it counts when the
 * user has it, or when `savedGroupSlug` says that the path was stored as one of its tabs, which is read before the list of workspaces is there.
 */
export function workspaceSlugForPath(path: string, savedGroupSlug?: string): string | null {
  const [slug, route] = segmentsOf(splitTabUrl(path).pathname)
  if (slug === undefined) return null
  if (!isReservedSlug(slug.toLowerCase())) return slug
  const exists = slug === savedGroupSlug || isKnownWorkspace(slug)
  return exists && route !== undefined && workspaceRoutes.has(route) ? slug : null
}
