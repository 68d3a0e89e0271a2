import { basename, join } from 'node:path'
import { app, type Session } from 'electron'
import { describeScheme, isSafeExternalHttpUrl } from './external-url.ts'
import { answer } from './page-door.ts'

export function downloadURLSafely(window: Electron.BrowserWindow, url: unknown): void {
  if (isSafeExternalHttpUrl(url)) window.webContents.downloadURL(url)
  else console.warn(`[security] blocked downloadURL: ${describeScheme(url)}`)
}

const sessionsWithDialog = new WeakSet<Session>()

/** Proposes the Downloads folder for every download. Every window calls this, although they share one session. */
export function installDownloadSaveDialogHandler(window: Electron.BrowserWindow): void {
  const { session } = window.webContents
  if (sessionsWithDialog.has(session)) return
  sessionsWithDialog.add(session)
  session.on('will-download', (_event, item) => {
    // The name comes from a server. Only its last segment is used, so that it can't propose another folder.
    item.setSaveDialogOptions({ defaultPath: join(app.getPath('downloads'), basename(item.getFilename())) })
  })
}

export function registerDownloads(): void {
  answer('file:download-url', (url, { window }) => {
    if (window.isDestroyed()) console.warn('[download] ignored a request: its window was torn down')
    else downloadURLSafely(window, url)
  })
}
