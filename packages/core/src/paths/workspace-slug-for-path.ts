import { isKnownWorkspace } from './known-workspaces.ts'
import { isReservedSlug } from './reserved-slugs.ts'
import { segmentsOf, splitTabUrl } from './tab-url.ts'
import { WORKSPACE_PAGES } from './workspace-pages.ts'

/** The first path segments of workspace pages. */
export const workspaceRoutes: ReadonlySet<string> = new Set([
  ...Object.values(WORKSPACE_PAGES).map(({ segment }) => segment),
  'members',
  'attachments',
])

/**
 * The workspace that a path belongs to. An existing workspace keeps working even if its name was reserved later. It is
 * recognised if the user is a member, or if `savedGroupSlug` is its slug: stored tabs are read before the list of
 * workspaces has loaded.
 */
export function workspaceSlugForPath(path: string, savedGroupSlug?: string): string | null {
  const [slug, route] = segmentsOf(splitTabUrl(path).pathname)
  if (slug === undefined) return null
  if (!isReservedSlug(slug.toLowerCase())) return slug
  const exists = slug === savedGroupSlug || isKnownWorkspace(slug)
  return exists && route !== undefined && workspaceRoutes.has(route) ? slug : null
}
