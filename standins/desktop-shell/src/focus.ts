import { windowNews } from './desktop.ts'
import type { BrowserWindow } from './window.ts'

/**
 * Keeps track of the focused window. Without a display, Chromium reports every window as focused. With one, the
 * user's clicks update this state.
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
  // Asynchronous, like the focus events of real windows.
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

/** When a window closes, hides or is minimised, focuses the one that was used before it. */
export function passFocus(from: BrowserWindow): void {
  if (focused !== from) return
  giveFocus(lastUsed.findLast((window) => window !== from && window.isVisible() && !window.isMinimized()))
}

export function forget(window: BrowserWindow): void {
  const at = lastUsed.indexOf(window)
  if (at >= 0) lastUsed.splice(at, 1)
}
