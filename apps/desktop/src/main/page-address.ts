import { parseUrl } from '../shared/parse-url.ts'
import { isDevelopment } from './identity.ts'

export const pageScheme = 'app'

/**
 * The URL of the page, and the only place to which a window may navigate. Electron loads it from a custom scheme:
 * unlike a `file:` URL that has an origin, so storage, workers and `fetch` work. Shells without custom schemes
 * serve the page over HTTP on this machine, with the address in QUORVEL_PAGE_ORIGIN. Electron ignores that
 * variable, because whoever set it could give the preload bridge to another page.
 */
export function pageAddress(): string {
  const developmentServer = isDevelopment() ? process.env['ELECTRON_RENDERER_URL'] : undefined
  const served = process.versions['electron'] ? undefined : process.env['QUORVEL_PAGE_ORIGIN']
  if (developmentServer) return developmentServer
  if (served && isThisMachine(served)) return new URL('/index.html', served).href
  return `${pageScheme}://quorvel/index.html`
}

/** Only loopback addresses are accepted, because the page gets access to the preload bridge. */
function isThisMachine(origin: string): boolean {
  const url = parseUrl(origin)
  return url?.protocol === 'http:' && /^(127\.0\.0\.1|([\w-]+\.)?localhost)$/.test(url.hostname)
}

/** Whether a window that shows `trustedURL` may navigate to `url`. */
export function isTrustedRendererURL(url: string, trustedURL: string): boolean {
  const target = parseUrl(url)
  const trusted = parseUrl(trustedURL)
  if (!target || !trusted || target.protocol !== trusted.protocol) return false
  if (trusted.protocol === 'file:') return target.host === trusted.host && target.pathname === trusted.pathname
  // Compares hosts, because the `origin` of every custom scheme is the string "null".
  return target.host === trusted.host
}
