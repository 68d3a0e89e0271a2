import type { RuntimeConfig, RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import type { Session } from 'electron'
import { runtimeConfigFromApiUrl } from '../shared/runtime-config.ts'
import { installCrossOriginAnswers } from './cross-origin.ts'
import { mainWindows } from './open-windows.ts'
import { pageAddress } from './page-address.ts'
import { hear } from './page-door.ts'

/** Allows the page to access one server: the configured one, or the one that the user chose on the sign-in page. */
export function registerServerAccess(session: Pick<Session, 'webRequest'>, configured: RuntimeConfigResult): void {
  const allowServer = installCrossOriginAnswers(session, pageAddress())
  let used: string | undefined
  const useServer = (config: RuntimeConfig) => {
    if (config.apiUrl === used) return
    used = config.apiUrl
    allowServer(config.apiUrl)
    omitSocketOrigin(session, config.wsUrl)
  }
  if (configured.ok) useServer(configured.config)

  hear('app:server', (apiUrl, { window }) => {
    if (typeof apiUrl !== 'string' || !mainWindows.has(window)) return
    try {
      const isConfigured = configured.ok && configured.config.apiUrl === apiUrl
      useServer(isConfigured ? configured.config : runtimeConfigFromApiUrl(apiUrl))
    } catch {
      // The value isn't a web address. The page shows the error, and the previous server stays allowed.
    }
  })
}

/**
 * Servers reject WebSockets from an unknown origin, so the header is removed. Frames inside the page show
 * untrusted content and keep it.
 */
function omitSocketOrigin({ webRequest }: Pick<Session, 'webRequest'>, wsUrl: string): void {
  const urls = [wsUrl, wsUrl.replace(/\/ws$/, '/collab')].flatMap((url) => [url, `${url}?*`, `${url}/*`])
  webRequest.onBeforeSendHeaders({ urls }, ({ frame, requestHeaders }, respond) => {
    const sent = Object.entries(requestHeaders).filter(([name]) => frame?.parent || name.toLowerCase() !== 'origin')
    respond({ requestHeaders: Object.fromEntries(sent) })
  })
}
