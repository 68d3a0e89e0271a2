import type { Rectangle } from 'electron'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { app } from './app.ts'
import { clipboard } from './clipboard.ts'
import { desktop } from './desktop.ts'
import { boxAnswers, pickerAnswers } from './dialog.ts'
import { giveFocus } from './focus.ts'
import { Menu, type MenuItem } from './menu.ts'
import { touchNotification } from './notification.ts'
import { pages } from './pages.ts'
import { records } from './records.ts'
import { settings } from './settings.ts'
import { autoUpdater } from './system.ts'
import { BrowserWindow } from './window.ts'

const windowOf = (id: number): BrowserWindow => {
  const window = BrowserWindow.fromId(id)
  if (!window) throw new Error(`No window ${id} is open`)
  return window
}
const menuItem = (labels: string[]): MenuItem => {
  let menu = Menu.getApplicationMenu() ?? undefined
  let found: MenuItem | undefined
  for (const label of labels) {
    found = menu?.items.find((item) => item.label === label || item.role === label)
    menu = found?.submenu
  }
  if (!found) throw new Error(`The application menu has no ${labels.join(' → ')}`)
  return found
}

/** The functions with which tests simulate the user and the system, and inspect the application. */
export const doors = {
  answerMessageBox: (button: string | number): void => boxAnswers.give(button),
  answerPicker: (paths: string[]): void => pickerAnswers.give(paths),
  touchNotification,
  refuseNotifications: (): void => void (settings.refusesNotifications = true),
  clickMenu: (labels: string[]): void => menuItem(labels).click(),
  misspell: (word: string, suggestions: string[]): void => void (records.misspelling = { word, suggestions }),
  setLanguages: (languages: string[]): void => void (settings.languages = languages),
  setDisplays: (displays: Rectangle[]): void => void (settings.displays = displays),
  setPackaged: (isPackaged: boolean): void => void (settings.packaged = isPackaged),

  /** The recorded calls without functions, because tests receive them as messages. */
  records: () => ({
    ...records,
    neutral: records.neutral.map(({ name, values }) => ({
      name,
      values: values.filter((value) => typeof value !== 'function'),
    })),
  }),
  clipboard: (): Promise<string> => clipboard.readText(),
  windows: () =>
    BrowserWindow.getAllWindows().map((window) => ({
      id: window.id,
      target: window.webContents.frameId,
      url: window.webContents.getURL(),
      title: window.getTitle(),
      bounds: window.getBounds(),
      normalBounds: window.getNormalBounds(),
      isVisible: window.isVisible(),
      isFocused: window.isFocused(),
      isMinimized: window.isMinimized(),
      isMaximized: window.isMaximized(),
      isFullScreen: window.isFullScreen(),
      zoomLevel: window.webContents.getZoomLevel(),
    })),

  focusWindow: (id: number): void => giveFocus(windowOf(id)),
  /** Removes the focus from all windows, as when the user switches to another application. */
  leaveApplication: (): void => giveFocus(undefined),
  closeWindow: (id: number): void => windowOf(id).close(),
  moveWindow: (id: number, bounds: Partial<Rectangle>): void => windowOf(id).setBounds(bounds),
  reshapeWindow: (id: number, shape: 'minimize' | 'maximize' | 'unmaximize' | 'restore'): void => windowOf(id)[shape](),
  swipe: (id: number, direction: string): boolean => windowOf(id).emit('swipe', {}, direction),
  crashPage: (id: number): void => windowOf(id).webContents.forcefullyCrashRenderer(),

  openLink: (url: string): boolean => app.emit('open-url', { preventDefault() {} }, url),
  activate: (): boolean => app.emit('activate', {}, BrowserWindow.getAllWindows().length > 0),
  updaterQuits: (): boolean => autoUpdater.emit('before-quit-for-update'),
  quit: (): void => app.quit(),

  /** The WebSocket URL of the browser's DevTools, for test drivers. */
  async devTools(): Promise<string> {
    const { profile } = await desktop.browser
    const [port, path] = readFileSync(join(profile, 'DevToolsActivePort'), 'utf8').split('\n')
    return `ws://127.0.0.1:${port}${path}`
  },
}
export type Doors = typeof doors

/**
 * Waits until all earlier messages of the pages have arrived. They use another connection than the test's calls,
 * which could otherwise overtake them. A page that hangs is not waited for.
 */
async function hearPages(): Promise<void> {
  const loaded = [...pages.values()].filter((page) => page.getURL() && !page.isCrashed())
  await Promise.race([Promise.allSettled(loaded.map((page) => page.answers())), wait(250)])
}

/** Lets the test that started this process call the functions above. */
export function openDoors(): void {
  process.on('message', (message: { id: number; door: keyof Doors; values: never[] }) => {
    const call: (...values: never[]) => unknown = doors[message.door]
    void hearPages()
      .then(() => call(...message.values))
      .then(
        (value) => process.send?.({ id: message.id, value }),
        (error: unknown) => process.send?.({ id: message.id, error: String(error) }),
      )
  })
  // The test process has ended, perhaps by being killed.
  process.on('disconnect', () => app.exit())
}
