import { app, autoUpdater } from 'electron'
import { devServerVariables } from '../shared/runtime-config.ts'
import { adoptLoginShellPath } from './child-process-path.ts'
import { receiveDeepLinks } from './deep-link-arrival.ts'
import { desktopAppId, isDevelopment, takeIdentity } from './identity.ts'
import { configureLinuxFileDialogs } from './linux-file-dialogs.ts'
import { setupLocalDirectory } from './local-directory.ts'
import { allowMainWindows, createMainWindow, ensureMainWindow } from './main-window.ts'
import { freezeWindowSession, mainWindows, windowStateFile } from './open-windows.ts'
import { announcePageScheme, servePageFiles } from './page-files.ts'
import { registerPageServices } from './page-services.ts'
import { focusWindow } from './page-window.ts'
import { setupDaemonManager } from './placeholders/daemon.ts'
import { setupAutoUpdater } from './placeholders/updater.ts'
import { setupVoiceInput } from './placeholders/voice.ts'
import { loadRuntimeConfig } from './runtime-config.ts'
import { ignoreBrokenStdio } from './standard-streams.ts'
import { setupThemeFolder } from './theme-folder.ts'
import { showDevelopmentDockIcon } from './window-icon.ts'
import { loadWindowSession } from './window-state.ts'

configureLinuxFileDialogs(app.commandLine, process.platform)
ignoreBrokenStdio()
takeIdentity()
announcePageScheme()

if (app.requestSingleInstanceLock()) {
  receiveDeepLinks()
  void adoptLoginShellPath() // a child process, so only now that the development token is out of the environment
  void app.whenReady().then(start)
} else {
  app.quit() // the running application takes this start's link
}
app.on('window-all-closed', () => {
  if (process.platform !== 'darwin') app.quit()
})

async function start() {
  const { apiUrl, wsUrl, appUrl } = devServerVariables
  const runtimeConfig = await loadRuntimeConfig({
    isDev: isDevelopment(),
    env: { apiUrl: process.env[apiUrl], wsUrl: process.env[wsUrl], appUrl: process.env[appUrl] },
  })
  app.setAppUserModelId(isDevelopment() ? `${desktopAppId()}.dev` : desktopAppId())
  if (isDevelopment()) showDevelopmentDockIcon()

  servePageFiles()
  registerPageServices(runtimeConfig)
  allowMainWindows()
  for (const saved of loadWindowSession(windowStateFile())) createMainWindow(saved)

  setupAutoUpdater()
  setupDaemonManager()
  setupLocalDirectory(() => mainWindows.mostRecent())
  setupThemeFolder()
  setupVoiceInput()

  // After the updater and the daemon manager, which may put a quit off: that one forgets no window.
  app.on('before-quit', (event) => {
    if (!event.defaultPrevented) freezeWindowSession()
  })
  if (process.platform === 'darwin') autoUpdater.on('before-quit-for-update', freezeWindowSession)
  app.on('activate', () => {
    const window = ensureMainWindow()
    if (window) focusWindow(window)
  })
}
