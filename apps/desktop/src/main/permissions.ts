import type { Session } from 'electron'
import { isTrustedRendererURL } from './page-address.ts'

/** The permissions of the application's own page. All others are denied, and frames inside the page get none. */
const allowed = new Set([
  'media',
  'fullscreen',
  'clipboard-sanitized-write',
  'local-fonts',
  // The search index must not be deleted when the disk is almost full.
  'persistent-storage',
  // Chromium's names for access to a server on this machine or in the local network.
  'loopback-network',
  'local-network',
  'local-network-access',
])

export function installPermissionGuard(session: Session, pageAddress: string): void {
  // Dictation needs the microphone. Nothing needs the camera, so a request that includes video is denied.
  const mayUse = (permission: string, isMainFrame: boolean, url: string, media: readonly string[]) =>
    allowed.has(permission) && isMainFrame && isTrustedRendererURL(url, pageAddress) && !media.includes('video')

  session.setPermissionRequestHandler((_page, permission, respond, details) => {
    const media = 'mediaTypes' in details ? (details.mediaTypes ?? []) : []
    respond(mayUse(permission, details.isMainFrame, details.requestingUrl, media))
  })
  session.setPermissionCheckHandler((_page, permission, origin, { isMainFrame, requestingUrl, mediaType }) =>
    mayUse(permission, isMainFrame, requestingUrl ?? origin, mediaType ? [mediaType] : []),
  )
}
