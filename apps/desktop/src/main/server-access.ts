import type { RuntimeConfig, RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import type { Session } from 'electron'
import { runtimeConfigFromApiUrl } from '../shared/runtime-config.ts'
import { installCrossOriginAnswers } from './cross-origin.ts'
import { mainWindows } from './open-windows.ts'
import { pageAddress } from './page-address.ts'
import { hear } from './page-door.ts'

/** Lets the page talk to its server, and to no other: the configured one, then the one that the person chose in the page. */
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
      // No web address: the page tells the person, and the server in use stays.
    }
  })
}

/** Servers refuse sockets from an origin that they don't know. Frames inside the page show what others wrote and keep theirs. */
function omitSocketOrigin({ webRequest }: Pick<Session, 'webRequest'>, wsUrl: string): void {
  const urls = [wsUrl, wsUrl.replace(/\/ws$/, '/collab')].flatMap((url) => [url, `${url}?*`, `${url}/*`])
  webRequest.onBeforeSendHeaders({ urls }, ({ frame, requestHeaders }, respond) => {
    const sent = Object.entries(requestHeaders).filter(([name]) => frame?.parent || name.toLowerCase() !== 'origin')
    respond({ requestHeaders: Object.fromEntries(sent) })
  })
}
