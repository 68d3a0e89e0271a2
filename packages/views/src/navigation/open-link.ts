import { segmentsOf, splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { workspaceRoutes, workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import { openExternal } from '../platform/open-external.ts'
import type { ClickIntent } from './click-intent.ts'

/** The path of a page of this application that an address leads to, if it does. */
export function appPathOf(address: string, currentSlug: string | null, appOrigin: string): string | undefined {
  const isPath = /^\/(?![/\\])/.test(address)
  if (!isPath && !(appOrigin && URL.canParse(address) && new URL(address).origin === appOrigin)) return undefined
  const { pathname, search, hash } = new URL(address, 'http://app')
  const path = pathname + search + hash
  const [first = '', second = ''] = segmentsOf(splitTabUrl(path).pathname)
  if (workspaceSlugForPath(path) && (!second || workspaceRoutes.has(second))) return path
  // Written without its workspace.
  return currentSlug && workspaceRoutes.has(first) ? `/${currentSlug}${path}` : undefined
}

/** Follows a link of a written text: to a page of this application, or out of it. The window's own link handler does the moving. */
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
