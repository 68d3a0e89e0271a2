import { parseUrl } from '../shared/parse-url.ts'
import { isDevelopment } from './identity.ts'

export const pageScheme = 'app'

/**
 * The URL of the page, and the only place to which a window may navigate. It has a custom scheme: unlike a `file:` URL
 * that has an origin, so storage, workers and `fetch` work.
 */
export function pageAddress(): string {
  const developmentServer = isDevelopment() ? process.env['ELECTRON_RENDERER_URL'] : undefined
  return developmentServer || `${pageScheme}://quorvel/index.html`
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
