/** What `import … from 'electron'` gives where the stand-in runs in its place. Loading it starts nothing. */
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
/** For start.mjs: no part of the real module. */
export { run as runDesktopShell } from './run.ts'
export { utilityProcess } from './utility-process.ts'
export { webContents } from './web-contents.ts'
export { BrowserWindow } from './window.ts'
