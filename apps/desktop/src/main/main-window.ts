import { app, type BrowserWindow, screen } from 'electron'
import type { QueuedPushes } from '../shared/channels.ts'
import { encodeWorkspaceWindowArgument } from '../shared/workspace-window.ts'
import { installWindowShortcutHandler } from './keyboard-shortcuts.ts'
import { installNavigationGestures } from './navigation-guard.ts'
import { forgetUnreadCount } from './notifications.ts'
import {
  authSessionCoordinator,
  mainRendererMessages,
  mainWindows,
  saveWindowSession,
  scheduleWindowSessionSave,
  windowStateFile,
} from './open-windows.ts'
import { createPageWindow, focusWindow, furnishWindow, loadRenderer, showWhenReady } from './page-window.ts'
import { installPageLog } from './page-log.ts'
import { loadWindowSession, minimumSize, resolveWindowOptions, type WindowState } from './window-state.ts'

export function createMainWindow(saved: WindowState = {}): BrowserWindow {
  const { workspaceSlug } = saved
  const workAreas = screen.getAllDisplays().map(({ workArea }) => workArea)
  const placement = resolveWindowOptions(saved, workAreas, screen.getPrimaryDisplay().workArea)
  const window = createPageWindow(
    {
      width: placement.width,
      height: placement.height,
      ...placement.position,
      minWidth: minimumSize.width,
      minHeight: minimumSize.height,
      trafficLightPosition: { x: 16, y: 13 },
    },
    workspaceSlug ? [encodeWorkspaceWindowArgument(workspaceSlug)] : [],
  )
  mainWindows.add(window, workspaceSlug)
  authSessionCoordinator.registerMainWindow(window)
  followWindow(window)
  followPage(window)
  showWhenReady(window, () => {
    if (placement.isFullScreen) window.setFullScreen(true)
    else if (placement.isMaximized) window.maximize()
  })
  furnishWindow(window, 'main')
  installWindowShortcutHandler(window, dispatchToMainRenderer)
  installNavigationGestures(window, process.platform)
  installPageLog(window.webContents)
  loadRenderer(window)
  return window
}

function followWindow(window: BrowserWindow): void {
  window.on('focus', () => mainWindows.focus(window))
  window.on('resize', scheduleWindowSessionSave)
  window.on('move', scheduleWindowSessionSave)
  window.on('close', () => {
    // The state of the last window is kept for the next start. Any other closed window is removed from the saved
    // session.
    if (mainWindows.size === 1) saveWindowSession()
  })
  window.on('closed', () => {
    mainWindows.remove(window)
    authSessionCoordinator.unregisterMainWindow(window)
    mainRendererMessages.release(window, mainWindows.mostRecent())
    forgetUnreadCount(window)
    if (mainWindows.size > 0) saveWindowSession()
  })
}

/** A reload or crash drops the page's listeners without notifying the main process, so this watches the page itself. */
function followPage(window: BrowserWindow): void {
  const page = window.webContents
  page.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
    if (isMainFrame && !isSameDocument) mainRendererMessages.pageLeaves(window)
  })
  page.on('did-navigate', () => mainRendererMessages.pageGone(window))
  page.on('did-stop-loading', () => mainRendererMessages.pageStays(window))
  page.on('render-process-gone', () => mainRendererMessages.pageGone(window))
}

let desktopInitialized = false

/** Call this once the handlers for the page's first requests are registered. No window can open before. */
export function allowMainWindows(): void {
  desktopInitialized = true
}

/** Returns the main window that was last in use, or opens one. */
export function ensureMainWindow(): Electron.BrowserWindow | undefined {
  if (!desktopInitialized || !app.isReady()) return undefined
  return mainWindows.mostRecent() ?? createMainWindow(loadWindowSession(windowStateFile())[0])
}

/** Sends a message that must not be lost, and focuses the window that receives it. */
export function dispatchToMainRenderer<Kind extends keyof QueuedPushes>(
  kind: Kind,
  payload: QueuedPushes[Kind],
  target?: Electron.BrowserWindow,
): void {
  const isTarget = target && !target.isDestroyed() && mainWindows.has(target)
  const window = isTarget ? target : ensureMainWindow()
  mainRendererMessages.enqueue(window, kind, payload)
  if (window) focusWindow(window)
}
