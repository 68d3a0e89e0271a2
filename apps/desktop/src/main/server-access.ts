import type { RuntimeConfig, RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import type { Session } from 'electron'
import { runtimeConfigFromApiUrl } from '../shared/runtime-config.ts'
import { allowCrossOriginAnswers } from './cross-origin.ts'
import { mainWindows } from './open-windows.ts'
import { pageAddress } from './page-address.ts'
import { hear } from './page-door.ts'

/** Adapts the page's requests to its server: the configured one, or the one that the user chose on the sign-in page. */
export function registerServerAccess(session: Pick<Session, 'webRequest'>, configured: RuntimeConfigResult): void {
  allowCrossOriginAnswers(session, pageAddress())
  let used: string | undefined
  const useServer = (config: RuntimeConfig) => {
    if (config.apiUrl === used) return
    used = config.apiUrl
    changeRequestHeaders(session, config)
  }
  if (configured.ok) useServer(configured.config)

  hear('app:server', (apiUrl, { window }) => {
    if (typeof apiUrl !== 'string' || !mainWindows.has(window)) return
    try {
      const isConfigured = configured.ok && configured.config.apiUrl === apiUrl
      useServer(isConfigured ? configured.config : runtimeConfigFromApiUrl(apiUrl))
    } catch {
      // The value isn't a web address. The page shows the error, and the requests stay adapted to the previous server.
    }
  })
}

/** Uses one listener for all requests, because a session keeps only the last one. */
function changeRequestHeaders({ webRequest }: Pick<Session, 'webRequest'>, { apiUrl, wsUrl }: RuntimeConfig): void {
  const sockets = [wsUrl, wsUrl.replace(/\/ws$/, '/collab')].flatMap((url) => [url, `${url}?*`, `${url}/*`])
  const urls = [...sockets, `${apiUrl}/api/*`]
  webRequest.onBeforeSendHeaders({ urls }, ({ frame, resourceType, requestHeaders }, respond) => {
    const sent = new Map(Object.entries(requestHeaders))
    // `If-Range` disables the browser's cache for the request, because responses can contain keys and must be current.
    // Servers ignore it without `Range`. With `cache: 'no-store'`, `fetch` would send a preflight before every request.
    if (resourceType === 'xhr') sent.set('If-Range', '"none"')
    // Servers reject WebSockets from an unknown origin. Frames inside the page show untrusted content and keep theirs.
    if (resourceType === 'webSocket' && !frame?.parent) sent.delete('Origin')
    respond({ requestHeaders: Object.fromEntries(sent) })
  })
}
