import type { WebContents } from 'electron'
import { isDevelopment } from './identity.ts'
import { devLog } from './standard-streams.ts'

/** A newer navigation replaced this one; nothing is wrong. */
const aborted = -3

/** Writes a page's console and its failed loads to the developer's terminal. */
export function installPageLog(page: WebContents): void {
  if (!isDevelopment()) return
  page.on('console-message', ({ level, message, sourceId, lineNumber }) =>
    devLog(level, `${message} (${sourceId}:${lineNumber})`),
  )
  page.on('did-fail-load', (_event, code, description, url, isMainFrame) => {
    if (code !== aborted)
      devLog('did-fail-load', `code=${code} desc=${description} url=${url} mainFrame=${isMainFrame}`)
  })
}
