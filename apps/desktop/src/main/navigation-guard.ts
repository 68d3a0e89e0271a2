import type { BrowserWindow } from 'electron'
import { parseUrl } from '../shared/parse-url.ts'
import { openExternalSafely } from './external-url.ts'
import { isTrustedRendererURL, pageScheme } from './page-address.ts'
import { sendToLiveRenderer } from './page-door.ts'

/** Prevents a window from leaving the application's page. Must be called before the first load. */
export function installNavigationGuard(window: BrowserWindow, trustedURL: string): void {
  window.webContents.on('will-navigate', (event) => {
    if (mayNavigate(event.url, trustedURL)) return
    event.preventDefault()
    console.warn(`[security] blocked will-navigate to a non-renderer origin: ${describeBlockedNavigation(event.url)}`)
  })
}

/** The packaged application has only one page, so any other path of its host would end at an error page. */
export const mayNavigate = (url: string, trustedURL: string): boolean =>
  isTrustedRendererURL(url, trustedURL) &&
  (!trustedURL.startsWith(`${pageScheme}:`) || parseUrl(url)?.pathname === parseUrl(trustedURL)?.pathname)

/** Omits the path from logs, because a file path would reveal private folder names. */
export function describeBlockedNavigation(url: string): string {
  const target = parseUrl(url)
  if (!target) return 'invalid URL'
  return target.host ? `${target.protocol}//${target.host}` : target.protocol
}

/** Pages can't open windows. A web address opens in the browser instead. */
export function refuseNewWindows(window: BrowserWindow): void {
  window.webContents.setWindowOpenHandler(({ url }) => {
    // Only logged, because the page can't do anything about a browser that fails to start.
    openExternalSafely(url)?.catch((error: unknown) => console.warn('[security] could not open the browser:', error))
    return { action: 'deny' }
  })
}

export function navigationGestureFromSwipe(direction: string): 'back' | 'forward' | undefined {
  return direction === 'right' ? 'back' : direction === 'left' ? 'forward' : undefined
}

/** A trackpad swipe navigates back or forward, as in a browser. Only macOS reports swipes. */
export function installNavigationGestures(window: BrowserWindow, platform: NodeJS.Platform): void {
  if (platform !== 'darwin') return
  window.on('swipe', (_event, direction) => {
    const gesture = navigationGestureFromSwipe(direction)
    if (gesture) sendToLiveRenderer(window, 'navigation:gesture', gesture)
  })
}
