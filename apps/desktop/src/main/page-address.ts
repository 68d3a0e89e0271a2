import { parseUrl } from '../shared/parse-url.ts'
import { isDevelopment } from './identity.ts'

export const pageScheme = 'app'

/**
 * Where the page is loaded from, and the only place to which a window may go. Under Electron that is a scheme of our own:
 * unlike a file it has an origin, so storage, workers and `fetch` work. A shell that cannot offer schemes serves the page on
 * this machine and says where in QUORVEL_PAGE_ORIGIN.
 */
export function pageAddress(): string {
  const developmentServer = isDevelopment() ? process.env['ELECTRON_RENDERER_URL'] : undefined
  const served = process.env['QUORVEL_PAGE_ORIGIN']
  if (developmentServer) return developmentServer
  if (served && isThisMachine(served)) return new URL('/index.html', served).href
  return `${pageScheme}://quorvel/index.html`
}

/** The page gets the bridge, so no setting may load it from elsewhere. */
function isThisMachine(origin: string): boolean {
  const url = parseUrl(origin)
  return url?.protocol === 'http:' && /^(127\.0\.0\.1|([\w-]+\.)?localhost)$/.test(url.hostname)
}
