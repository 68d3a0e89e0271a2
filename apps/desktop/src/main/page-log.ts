import type { WebContents } from 'electron'
import { isDevelopment } from './identity.ts'
import { devLog } from './standard-streams.ts'

/** Electron's error code when a newer navigation has replaced this one, which is not a failure. */
const aborted = -3

/**
 * The logger colours its time and namespace for the developer console. Here that arrives as text: "%c12:00:00.000 [api]
 * color:#888 …".
 */
const withoutStyle = (message: string): string => message.replace(/^%c(\S+ \[[^\]]*\]) color:\S+/, '$1')

/** Writes a page's console messages and failed loads to the developer's terminal. */
export function installPageLog(page: WebContents): void {
  if (!isDevelopment()) return
  page.on('console-message', ({ level, message, sourceId, lineNumber }) =>
    devLog(level, `${withoutStyle(message)} (${sourceId}:${lineNumber})`),
  )
  page.on('did-fail-load', (_event, code, description, url, isMainFrame) => {
    if (code !== aborted)
      devLog('did-fail-load', `code=${code} desc=${description} url=${url} mainFrame=${isMainFrame}`)
  })
}
