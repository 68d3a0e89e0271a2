import { app } from 'electron'
import type { AppUpdater } from 'electron-updater'
import type { InstallPreparation } from '../daemon/update-install.ts'
import { createQuitWatchdog } from '../quit-watchdog.ts'

/** Coordinates the installer with the daemon, whose files it replaces. */
export interface DaemonInstallGate {
  prepare: (options: { interruptActiveTasks: boolean }) => Promise<InstallPreparation>
  resumeAfterAbortedInstall: () => void
  confirmInstallWhileBusy: (activeTasks: number) => Promise<boolean>
}

/**
 * Installs updates on Windows, where the daemon has to be stopped first. Must be created before the quit handlers
 * of the daemon and the window session are registered: both ignore a quit that this one has prevented.
 */
export function createGatedInstall(gate: DaemonInstallGate, getService: () => Promise<AppUpdater>) {
  /** Set once an update has been downloaded, until the application quits. */
  let readyService: AppUpdater | undefined
  let installFlow: Promise<void> | undefined
  let quitRequested = false
  let finishing = false
  const watchQuit = createQuitWatchdog()

  async function finish(installs: boolean, isManual: boolean): Promise<void> {
    const service = await getService()
    finishing = true
    const { autoInstallOnAppQuit } = service
    if (!installs) service.autoInstallOnAppQuit = false
    watchQuit(() => {
      finishing = false
      quitRequested = false
      service.autoInstallOnAppQuit = autoInstallOnAppQuit
      gate.resumeAfterAbortedInstall()
    })
    if (installs && isManual) service.quitAndInstall(false, true)
    else app.quit() // installs the update if `autoInstallOnAppQuit` is still on
  }

  async function mayInstall(isManual: boolean): Promise<boolean> {
    try {
      const preparation = await gate.prepare({ interruptActiveTasks: false })
      if (preparation.kind !== 'busy') return true
      if (!isManual || !(await gate.confirmInstallWhileBusy(preparation.activeTasks))) return false
      await gate.prepare({ interruptActiveTasks: true })
    } catch (error) {
      console.error('[updater] daemon preparation failed; installing anyway:', error)
    }
    return true
  }

  async function run(isManual: boolean): Promise<void> {
    if (await mayInstall(isManual)) {
      await finish(true, isManual)
      return
    }
    gate.resumeAfterAbortedInstall()
    if (quitRequested) await finish(false, isManual)
  }

  /** Concurrent calls share one installation. */
  function installWithDaemonGate(isManual: boolean): Promise<void> {
    if (finishing) return Promise.resolve()
    installFlow ??= run(isManual).finally(() => (installFlow = undefined))
    return installFlow
  }

  app.on('before-quit', (event) => {
    if (event.defaultPrevented || finishing || !readyService?.autoInstallOnAppQuit) return
    event.preventDefault()
    quitRequested = true
    installWithDaemonGate(false).catch((error: unknown) =>
      console.error('[updater] quit-time installation failed:', error),
    )
  })

  return {
    installWithDaemonGate,
    updateIsReady: (service: AppUpdater): void => void (readyService = service),
  }
}
