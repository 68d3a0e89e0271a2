import { BrowserWindow } from 'electron'
import { sendToLiveRenderer } from './page-door.ts'

export function windowForeground(window: BrowserWindow | null | undefined): boolean {
  return !!window && !window.isDestroyed() && window.isVisible() && !window.isMinimized() && window.isFocused()
}

export const anyWindowForeground = (): boolean => BrowserWindow.getAllWindows().some(windowForeground)

/** Tells a page whether its window is in the foreground. Must be called before the page loads. */
export function installWindowForegroundEvents(window: BrowserWindow): void {
  const report = () => sendToLiveRenderer(window, 'window:foreground-changed', windowForeground(window))
  window.on('focus', report)
  window.on('blur', report)
  window.on('show', report)
  window.on('hide', report)
  window.on('minimize', report)
  window.on('restore', report)
}
