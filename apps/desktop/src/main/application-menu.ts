import { Menu } from 'electron'
import { isDevelopment } from './identity.ts'

/**
 * Replaces Electron's default menu. Its View menu reloads the page, which would discard unsaved text, and opens the
 * developer tools. Both are only for development.
 */
export function installApplicationMenu(): void {
  const menu = Menu.buildFromTemplate([
    ...(process.platform === 'darwin' ? [{ role: 'appMenu' as const }] : []),
    { role: 'fileMenu' },
    { role: 'editMenu' },
    isDevelopment() ? { role: 'viewMenu' } : { role: 'viewMenu', submenu: [{ role: 'togglefullscreen' }] },
    { role: 'windowMenu' },
  ])
  Menu.setApplicationMenu(menu)
}
