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
    return undefined // torn down while we asked
  }
}

interface WindowSessionDependencies {
  /** The open main windows, oldest first. */
  states: () => WindowState[]
  write: (states: WindowState[]) => void
}

/** Decides when the set of open main windows is written down. */
export function createWindowSession({ states, write }: WindowSessionDependencies) {
  let timer: NodeJS.Timeout | undefined
  let isFrozen = false

  function saveWindowSession(): void {
    clearTimeout(timer)
    const open = isFrozen ? [] : states()
    if (open.length > 0) write(open)
  }

  /** Moving and resizing come in bursts. */
  function scheduleWindowSessionSave(): void {
    clearTimeout(timer)
    if (!isFrozen) timer = setTimeout(saveWindowSession, saveDelay)
  }

  /** The application quits: the windows that close on the way out belong to the next start. */
  function freezeWindowSession(): void {
    saveWindowSession()
    isFrozen = true
  }

  return { saveWindowSession, scheduleWindowSessionSave, freezeWindowSession }
}
