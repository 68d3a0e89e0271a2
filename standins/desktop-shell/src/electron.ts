/** The exports of the module `electron` when this stand-in replaces it. Importing it has no side effects. */
export { app } from './app.ts'
export { clipboard } from './clipboard.ts'
export { dialog } from './dialog.ts'
export { ipcMain } from './ipc.ts'
export { Menu, MenuItem } from './menu.ts'
export { net } from './net.ts'
export { Notification } from './notification.ts'
export { safeStorage } from './safe-storage.ts'
export { session } from './session.ts'
export {
  autoUpdater,
  nativeImage,
  nativeTheme,
  powerMonitor,
  protocol,
  screen,
  shell,
  systemPreferences,
} from './system.ts'
/** Only for start.mjs. The real module has no such export. */
export { run as runDesktopShell } from './run.ts'
export { utilityProcess } from './utility-process.ts'
export { webContents } from './web-contents.ts'
export { BrowserWindow } from './window.ts'
