/*
 * Connects the update service to the pages. Events of the service become a download state and
 * messages to the main windows, and requests from pages become calls on the service. Manual and
 * background checks share one check at a time, and the first use of the service loads it and
 * attaches the listeners before a caller gets it. Installing goes through the daemon gate on
 * Windows if there is one, and straight to the service otherwise.
 */
import { app, type BrowserWindow } from 'electron'
import type { AppUpdater, UpdateInfo } from 'electron-updater'
import type { UpdateCheckResult, UpdateDownloadState } from '@quorvel/core/desktop/bridge.ts'
import type { Pushes } from '../../shared/channels.ts'
import { answer, sendToLiveRenderer } from '../page-door.ts'
import { startBackgroundChecks } from './background-checks.ts'
import { classifyUpdaterError } from './classify-updater-error.ts'
import { createGatedInstall, type DaemonInstallGate } from './gated-install.ts'
import { updaterPreferencesPath } from './updater-preferences.ts'

export interface AutoUpdaterOptions {
  /** Runs the installation once no window has unsaved text. The installer may end the application by force. */
  askBeforeClosing?: (install: () => Promise<void>) => Promise<void>
  /**
   * Has an effect only if `platform` is 'win32'.
   */
  daemonGate?: DaemonInstallGate
  platform?: NodeJS.Platform
  /** Loads the update service. Tests pass a fake one. */
  loadService?: () => Promise<AppUpdater>
}

type UpdateChannels = Pick<AppUpdater, 'channel' | 'allowDowngrade'>

/** Selects the update channel of a processor type whose releases are published separately. */
function pinChannel(service: UpdateChannels, channel: string): void {
  service.channel = channel
  service.allowDowngrade = false // setting a channel enables downgrades
}

/**
 * Leaves the service alone on other platforms and processors, so it can be called unconditionally.
 */
export function configureMacX64UpdateChannel(service: UpdateChannels, platform: string, arch: string): void {
  if (platform === 'darwin' && arch === 'x64') pinChannel(service, 'latest-x64')
}

async function loadAutoUpdater(): Promise<AppUpdater> {
  const { default: module } = await import('electron-updater') // a CommonJS module without named exports
  const service = module.autoUpdater
  // A check therefore also starts the download, whose promise comes back in the result of the
  // check.
  service.autoDownload = true
  // Installing a .deb asks for the administrator's password, which nobody expects after quitting.
  service.autoInstallOnAppQuit = !(service instanceof module.DebUpdater)
  if (process.platform === 'win32' && process.arch === 'arm64') pinChannel(service, 'latest-arm64')
  configureMacX64UpdateChannel(service, process.platform, process.arch)
  return service
}

/** Checks for updates, downloads and installs them. Call it once. */
export function setupAutoUpdater(
  getMainWindows: () => BrowserWindow[],
  {
    askBeforeClosing = (install) => install(),
    daemonGate,
    platform = process.platform,
    loadService = loadAutoUpdater,
  }: AutoUpdaterOptions = {},
): void {
  const tell = <Channel extends keyof Pushes>(channel: Channel, value: Pushes[Channel]) => {
    for (const window of getMainWindows()) sendToLiveRenderer(window, channel, value)
  }
  // Messages reach only the windows that exist when they are sent. A page that opens later asks
  // for this value instead.
  let downloadState: UpdateDownloadState = { status: 'idle' }
  const setDownloadState = (next: UpdateDownloadState) => {
    downloadState = next
    tell('updater:download-state', next)
  }
  // Ignores errors outside a download, such as a failed check. A failure can arrive both as an
  // event and through the download promise; the first report changes the status, so the second
  // does nothing.
  const reportDownloadFailure = (error: unknown) => {
    if (downloadState.status === 'downloading')
      setDownloadState({ status: 'error', reason: classifyUpdaterError(error) })
  }

  // Loaded on first use, because it takes a while and the first window doesn't need it.
  let loading: Promise<AppUpdater> | undefined
  // Keeps the promise rather than the service, so that callers during loading share one load and
  // `listen` runs once for it.
  const getService = () =>
    (loading ??= loadService().then(
      (service) => {
        listen(service)
        return service
      },
      (error: unknown) => {
        // Without this, each later call would get the same failed load instead of trying again.
        loading = undefined
        throw error
      },
    ))
  // Created during setup, not on first use, because it registers a quit handler whose order
  // matters. It gets `getService` uncalled, so the service still isn't loaded here.
  const gatedInstall = platform === 'win32' && daemonGate ? createGatedInstall(daemonGate, getService) : undefined

  function listen(service: AppUpdater): void {
    const news = ({ version, releaseNotes }: UpdateInfo) => ({ version, releaseNotes })
    service.on('update-available', (update) => {
      setDownloadState({ status: 'downloading', version: update.version })
      tell('updater:update-available', news(update))
    })
    service.on('download-progress', ({ percent }) => tell('updater:download-progress', { percent }))
    service.on('update-downloaded', (update) => {
      // From now on the gate can hold back a quit to prepare the daemon first.
      gatedInstall?.updateIsReady(service)
      setDownloadState({ status: 'downloaded', version: update.version })
      tell('updater:update-downloaded', news(update))
    })
    service.on('error', (error) => {
      console.error('Auto-updater error:', error)
      reportDownloadFailure(error)
    })
  }

  type Check = ReturnType<AppUpdater['checkForUpdates']>
  let inFlightCheck: Check | undefined
  // Returns the running check if there is one. Nothing is awaited before `inFlightCheck` is set,
  // so two callers can't both start one.
  function checkForUpdatesOnce(): Check {
    if (inFlightCheck) return inFlightCheck
    const check = getService()
      .then((service) => service.checkForUpdates())
      .then((result) => {
        // The check ends before the download does, so the download is not awaited. Without a
        // handler here, its failure would be an unhandled rejection.
        result?.downloadPromise?.catch((error: unknown) => {
          console.error('Failed to download update:', error)
          reportDownloadFailure(error)
        })
        return result
      })
      .finally(() => {
        // Runs after success and failure alike, so that the next request starts a new check.
        if (inFlightCheck === check) inFlightCheck = undefined
      })
    inFlightCheck = check
    return check
  }

  async function checkByHand(): Promise<UpdateCheckResult> {
    try {
      const result = await checkForUpdatesOnce()
      // The service may return no result. That counts as no update, with the current version as
      // the latest.
      const currentVersion = app.getVersion()
      return {
        ok: true,
        currentVersion,
        latestVersion: result?.updateInfo.version ?? currentVersion,
        available: result?.isUpdateAvailable ?? false,
        downloadState,
      }
    } catch (error) {
      console.error('Manual update check failed:', error)
      // A failure is returned, not thrown: the page gets a fixed text and a reason, and the
      // details stay in the log.
      return {
        ok: false,
        error: 'Unable to check for updates. Please try again later.',
        reason: classifyUpdaterError(error),
      }
    }
  }

  answer('updater:get-download-state', () => downloadState)
  answer('updater:download', async () => {
    await (await getService()).downloadUpdate()
  })
  answer('updater:install', () =>
    askBeforeClosing(async () => {
      // The gate stops here only if the user declines to interrupt active runs. The arguments
      // below mean a visible installer and a restart afterwards.
      if (gatedInstall) await gatedInstall.installWithDaemonGate(true)
      else (await getService()).quitAndInstall(false, true)
    }),
  )
  const background = startBackgroundChecks(updaterPreferencesPath(app.getPath('userData')), checkForUpdatesOnce)
  answer('updater:get-preferences', () => background.getPreferences())
  answer('updater:set-automatic-updates', async (automaticUpdates) => {
    if (typeof automaticUpdates !== 'boolean') throw new Error('automaticUpdates must be a boolean')
    return background.setAutomaticUpdates(automaticUpdates)
  })
  answer('updater:check', checkByHand)
}
