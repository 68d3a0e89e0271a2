import { isForeignWorkspace } from '@quorvel/core/paths/known-workspaces.ts'
import { segmentsOf, splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { workspaceRoutes, workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import { openExternal } from '../platform/open-external.ts'
import type { ClickIntent } from './click-intent.ts'

/** The application path that an address points to, or `undefined` for an external one. */
export function appPathOf(address: string, currentSlug: string | null, appOrigin: string): string | undefined {
  const isPath = /^\/(?![/\\])/.test(address)
  if (!isPath && !(appOrigin && URL.canParse(address) && new URL(address).origin === appOrigin)) return undefined
  const { pathname, search, hash } = new URL(address, 'http://app')
  const path = pathname + search + hash
  const [first = '', second = ''] = segmentsOf(splitTabUrl(path).pathname)
  const slug = workspaceSlugForPath(path)
  // Pages of the web site look like workspaces: only the list of workspaces tells "/community" from "/acme".
  if (slug && (!second || workspaceRoutes.has(second))) return isForeignWorkspace(slug) ? undefined : path
  // A path may have been written without the workspace's slug. Add the current one.
  return isPath && currentSlug && workspaceRoutes.has(first) ? `/${currentSlug}${path}` : undefined
}

/** Opens a link from user content. Internal links are passed to the window's link handler, others open in the browser. */
export function openLink(
  address: string,
  currentSlug: string | null,
  appOrigin: string,
  disposition: ClickIntent = 'push',
): void {
  const path = appPathOf(address, currentSlug, appOrigin)
  if (path) window.dispatchEvent(new CustomEvent('quorvel:navigate', { detail: { path, disposition } }))
  else openExternal(address.startsWith('/') && appOrigin ? new URL(address, appOrigin).href : address)
}
