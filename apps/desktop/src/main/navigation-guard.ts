import type { BrowserWindow } from 'electron'
import { parseUrl } from '../shared/parse-url.ts'
import { openExternalSafely } from './external-url.ts'
import { isTrustedRendererURL } from './page-address.ts'
import { push } from './page-door.ts'

/** Keeps a window on the application's page. Install it before the first load. */
export function installNavigationGuard(window: BrowserWindow, trustedURL: string): void {
  window.webContents.on('will-navigate', (event) => {
    if (isTrustedRendererURL(event.url, trustedURL)) return
    event.preventDefault()
    console.warn(`[security] blocked will-navigate to a non-renderer origin: ${describeBlockedNavigation(event.url)}`)
  })
}

/** Never the path: that of a local file tells how this machine's folders are laid out. */
export function describeBlockedNavigation(url: string): string {
  const target = parseUrl(url)
  if (!target) return 'invalid URL'
  return target.host ? `${target.protocol}//${target.host}` : target.protocol
}

/** No page opens a window. What is a web address opens in the browser instead. */
export function refuseNewWindows(window: BrowserWindow): void {
  window.webContents.setWindowOpenHandler(({ url }) => {
    // The page has no use for a browser that would not start.
    openExternalSafely(url)?.catch((error: unknown) => console.warn('[security] could not open the browser:', error))
    return { action: 'deny' }
  })
}

export function navigationGestureFromSwipe(direction: string): 'back' | 'forward' | undefined {
  return direction === 'right' ? 'back' : direction === 'left' ? 'forward' : undefined
}

/** A swipe with the fingers goes back and forward, as in a browser. Only macOS reports swipes. */
export function installNavigationGestures(window: BrowserWindow, platform: NodeJS.Platform): void {
  if (platform !== 'darwin') return
  window.on('swipe', (_event, direction) => {
    const gesture = navigationGestureFromSwipe(direction)
    if (gesture) push(window, 'navigation:gesture', gesture)
  })
}
