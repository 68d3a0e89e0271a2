import { windowNews } from './desktop.ts'
import type { BrowserWindow } from './window.ts'

/**
 * At most one window has the focus. It is kept here, because without a screen the browser calls every window focused; with one, a
 * person's clicks are reported to it.
 */
const lastUsed: BrowserWindow[] = []
let focused: BrowserWindow | undefined

export const focusedWindow = (): BrowserWindow | undefined => focused

export function giveFocus(window: BrowserWindow | undefined): void {
  if (window === focused) return
  const before = focused
  focused = window
  if (window) {
    forget(window)
    lastUsed.push(window)
  }
  // After the caller has finished, as events of a real window come.
  setImmediate(() => {
    tell(before, 'blur')
    tell(window, 'focus')
  })
}

function tell(window: BrowserWindow | undefined, name: 'focus' | 'blur'): void {
  if (!window || window.isDestroyed()) return
  window.emit(name, {})
  windowNews.emit(name, window)
}

/** A window that closes, hides or is minimised leaves the focus to the one that was used before it. */
export function passFocus(from: BrowserWindow): void {
  if (focused !== from) return
  giveFocus(lastUsed.findLast((window) => window !== from && window.isVisible() && !window.isMinimized()))
}

export function forget(window: BrowserWindow): void {
  const at = lastUsed.indexOf(window)
  if (at >= 0) lastUsed.splice(at, 1)
}
