import { app } from 'electron'

/**
 * How long a quit, with or without an installation, may take before it counts as cancelled, for example by a page with
 * unsaved text.
 */
const INSTALL_QUIT_WATCHDOG_MS = 10_000

/** Returns a function to call when a quit starts. `onCancel` runs if the application is still open after the limit. */
export function createQuitWatchdog(): (onCancel: () => void) => void {
  let isQuitting = false
  app.on('will-quit', () => (isQuitting = true))
  return (onCancel) => {
    setTimeout(() => {
      if (!isQuitting) onCancel()
    }, INSTALL_QUIT_WATCHDOG_MS).unref()
  }
}
