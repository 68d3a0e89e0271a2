import { parseUrl } from '../shared/parse-url.ts'
import { isDevelopment } from './identity.ts'

export const pageScheme = 'app'

/**
 * Where the page is loaded from, and the only place to which a window may go. Under Electron that is a scheme of our own:
 * unlike a file it has an origin, so storage, workers and `fetch` work. A shell that cannot offer schemes serves the page on
 * this machine and says where in QUORVEL_PAGE_ORIGIN. Electron can, so there the variable is ignored: whoever set it would get
 * the bridge for a page of their own.
 */
export function pageAddress(): string {
  const developmentServer = isDevelopment() ? process.env['ELECTRON_RENDERER_URL'] : undefined
  const served = process.versions['electron'] ? undefined : process.env['QUORVEL_PAGE_ORIGIN']
  if (developmentServer) return developmentServer
  if (served && isThisMachine(served)) return new URL('/index.html', served).href
  return `${pageScheme}://quorvel/index.html`
}

/** The page gets the bridge, so no setting may load it from elsewhere. */
function isThisMachine(origin: string): boolean {
  const url = parseUrl(origin)
  return url?.protocol === 'http:' && /^(127\.0\.0\.1|([\w-]+\.)?localhost)$/.test(url.hostname)
}

/** Whether a window that shows `trustedURL` may go to `url`. */
export function isTrustedRendererURL(url: string, trustedURL: string): boolean {
  const target = parseUrl(url)
  const trusted = parseUrl(trustedURL)
  if (!target || !trusted || target.protocol !== trusted.protocol) return false
  if (trusted.protocol === 'file:') return target.host === trusted.host && target.pathname === trusted.pathname
  // Not `origin`: it is the text "null" for every scheme of our own, so any two of them would look the same.
  return target.host === trusted.host
}
