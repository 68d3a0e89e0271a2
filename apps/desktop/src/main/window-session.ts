import type { BrowserWindow } from 'electron'
import type { WindowState } from './window-state.ts'

const saveDelay = 400

type Measured = Pick<BrowserWindow, 'isDestroyed' | 'getNormalBounds' | 'isMaximized' | 'isFullScreen'>

export function snapshotWindowState(window: Measured | undefined): WindowState | undefined {
  if (!window || window.isDestroyed()) return undefined
  try {
    const { x, y, width, height } = window.getNormalBounds()
    return { x, y, width, height, isMaximized: window.isMaximized(), isFullScreen: window.isFullScreen() }
  } catch {
    return undefined // the window was destroyed meanwhile
  }
}

interface WindowSessionDependencies {
  /** The open main windows, oldest first. */
  states: () => WindowState[]
  write: (states: WindowState[]) => void
}

/** Decides when to save the list of open main windows. */
export function createWindowSession({ states, write }: WindowSessionDependencies) {
  let windowSessionTimer: NodeJS.Timeout | undefined
  let windowSessionFrozen = false

  function saveWindowSession(): void {
    clearTimeout(windowSessionTimer)
    const open = windowSessionFrozen ? [] : states()
    if (open.length > 0) write(open)
  }

  /** Debounced, because moving and resizing send many events. */
  function scheduleWindowSessionSave(): void {
    clearTimeout(windowSessionTimer)
    if (!windowSessionFrozen) windowSessionTimer = setTimeout(saveWindowSession, saveDelay)
  }

  /**
   * Call this when the application quits. The windows that close after it stay in the saved session and reopen at
   * the next start.
   */
  function freezeWindowSession(): void {
    saveWindowSession()
    windowSessionFrozen = true
  }

  return { saveWindowSession, scheduleWindowSessionSave, freezeWindowSession }
}
