import { join } from 'node:path'
import { app, BrowserWindow, type BrowserWindowConstructorOptions, dialog } from 'electron'
import { getAppVersion } from './app-version.ts'
import { installContextMenu } from './context-menu.ts'
import { installDownloadSaveDialogHandler } from './downloads.ts'
import { clearFreezeBreadcrumb, freezeBreadcrumbPath, writeFreezeBreadcrumb } from './freeze-breadcrumb.ts'
import { isDevelopment } from './identity.ts'
import { getEffectiveLocale, installLocaleRefresh, noteSystemLocale } from './locale.ts'
import { installNavigationGuard, refuseNewWindows } from './navigation-guard.ts'
import { pageAddress } from './page-address.ts'
import { createReloadPrompt } from './reload-prompt.ts'
import { installRendererRecoveryHandlers } from './renderer-recovery.ts'
import { createRendererWebPreferences } from './renderer-web-preferences.ts'
import { diagnosticContextOf } from './route-contexts.ts'
import { devLog } from './standard-streams.ts'
import { installWindowForegroundEvents } from './window-foreground.ts'
import { windowIcon } from './window-icon.ts'

/** Creates a window with the options that main and issue windows share. */
export function createPageWindow(
  options: BrowserWindowConstructorOptions,
  launchSwitches: readonly string[],
): BrowserWindow {
  const preload = join(import.meta.dirname, '../preload/index.cjs')
  return new BrowserWindow({
    ...options,
    show: false,
    titleBarStyle: 'hiddenInset',
    autoHideMenuBar: true,
    // On the other systems, an installed application gets its icon from the executable.
    ...((isDevelopment() || process.platform === 'linux') && { icon: windowIcon() }),
    webPreferences: createRendererWebPreferences(preload, noteSystemLocale(), launchSwitches),
  })
}

export function furnishWindow(window: BrowserWindow, kind: 'main' | 'issue'): void {
  installLocaleRefresh(window)
  installDownloadSaveDialogHandler(window)
  refuseNewWindows(window)
  installRecovery(window, `${kind}:${window.id}`)
  installContextMenu(window.webContents)
  installWindowForegroundEvents(window)
}

function installRecovery(window: BrowserWindow, ownerId: string): void {
  const note = () => freezeBreadcrumbPath(app.getPath('userData'))
  installRendererRecoveryHandlers(window, {
    isDev: isDevelopment(),
    log: devLog,
    showReloadPrompt: createReloadPrompt((options) => dialog.showMessageBox(window, options), getEffectiveLocale),
    getDiagnosticContext: () => diagnosticContextOf(window.webContents),
    ...(!isDevelopment() && {
      persistBreadcrumb: ({ kind, context }) =>
        writeFreezeBreadcrumb(note(), { ownerId, kind, context, ts: Date.now(), version: getAppVersion() }),
      clearBreadcrumb: () => clearFreezeBreadcrumb(note(), ownerId),
    }),
  })
}

export function loadRenderer(window: BrowserWindow): void {
  const address = pageAddress()
  installNavigationGuard(window, address)
  window.loadURL(address).catch((error: unknown) => devLog('load', error))
}

/** How long a loaded page may take to paint before its window is shown anyway, in milliseconds. */
const paintTimeLimit = 500

const notYetShown = new WeakSet<Electron.BrowserWindow>()

/**
 * Shows the window after its first paint, so that it never appears empty. If the page fails to load, the window is
 * shown anyway: the user couldn't close a hidden window, or see its prompt to reload. Must be called before the
 * recovery is installed.
 */
export function showWhenReady(window: BrowserWindow, arrange = () => {}): void {
  notYetShown.add(window)
  const appear = () => {
    if (!notYetShown.delete(window) || window.isDestroyed()) return
    arrange()
    window.show()
  }
  window.once('ready-to-show', appear)
  // On Wayland a hidden window may never send "ready-to-show".
  window.webContents.once('did-finish-load', () => setTimeout(appear, paintTimeLimit))
  window.webContents.once('did-fail-load', appear)
  window.webContents.once('render-process-gone', appear)
}

export function focusWindow(window: Electron.BrowserWindow): void {
  if (window.isDestroyed()) return
  if (notYetShown.has(window)) return // showWhenReady will show it in a moment
  if (window.isMinimized()) window.restore()
  window.show()
  window.focus()
}
