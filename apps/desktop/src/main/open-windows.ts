/*
 * Creates the window state that the main process shares, and connects its parts. The registry of
 * main windows feeds the others: the message queue asks it whether a receiver is still registered,
 * and the saved session takes its windows and their workspaces from it.
 */
import { app } from 'electron'
import { MainRendererMessageQueue } from '../shared/main-renderer-messages.ts'
import { AuthSessionCoordinator } from './auth-session-coordinator.ts'
import { MainWindowRegistry } from './main-window-registry.ts'
import { sendToLiveRenderer } from './page-door.ts'
import { createWindowSession, snapshotWindowState } from './window-session.ts'
import { saveWindowSessionToFile, windowStateFilePath } from './window-state.ts'

/** The open windows, and the state that the services of the main process share about them. */

export const mainWindows = new MainWindowRegistry<Electron.BrowserWindow>()
export const issueWindows = new Set<Electron.BrowserWindow>()

export const authSessionCoordinator = new AuthSessionCoordinator<Electron.BrowserWindow>((window) => {
  // The window leaves the set at once, without waiting for its "closed" event. The check is needed
  // because Electron throws when a method of a destroyed window is called.
  issueWindows.delete(window)
  if (!window.isDestroyed()) window.close()
})

export const mainRendererMessages = new MainRendererMessageQueue<Electron.BrowserWindow>({
  send: sendToLiveRenderer,
  isLive: (window) => !window.isDestroyed() && mainWindows.has(window),
})

/**
 * A function, so that the path is looked up on use and not while the module loads.
 */
export const windowStateFile = (): string => windowStateFilePath(app.getPath('userData'))

export const { saveWindowSession, scheduleWindowSessionSave, freezeWindowSession } = createWindowSession({
  states: () =>
    mainWindows.all().flatMap((window) => {
      const state = snapshotWindowState(window)
      // An empty list makes `flatMap` leave out a window that has no snapshot.
      return state ? [{ ...state, workspaceSlug: mainWindows.workspaceOf(window) }] : []
    }),
  write: (states) => saveWindowSessionToFile(windowStateFile(), states),
})
