/*
 * Runs a given check on a startup timer and an hourly timer, and keeps the user's preference in
 * memory and on disk. The timers start before the preference file has been read, so each run waits
 * for it and then decides whether to check. Changing the preference saves it first and then
 * adjusts the timers.
 */
import type { UpdaterPreferences } from '@quorvel/core/desktop/bridge.ts'
import { DEFAULT_UPDATER_PREFERENCES, loadUpdaterPreferences, saveUpdaterPreferences } from './updater-preferences.ts'

export const STARTUP_CHECK_DELAY_MS = 5000
export const PERIODIC_CHECK_INTERVAL_MS = 60 * 60 * 1000

/** Checks for updates shortly after the start and then every hour, unless the user has turned automatic updates off. */
export function startBackgroundChecks(preferencesPath: string, checkForUpdates: () => Promise<unknown>) {
  let preferences: UpdaterPreferences = DEFAULT_UPDATER_PREFERENCES
  const preferencesReady = loadUpdaterPreferences(preferencesPath).then((stored) => {
    preferences = stored
  })

  async function runAutomaticCheck(failureText: string): Promise<void> {
    await preferencesReady
    if (!preferences.automaticUpdates) return
    await checkForUpdates().catch((error: unknown) => console.error(failureText, error))
  }

  let startupTimer: NodeJS.Timeout | undefined
  let periodicTimer: NodeJS.Timeout | undefined
  // Becomes true when the startup delay has passed, even if updates were off and nothing was
  // checked.
  let startupCheckElapsed = false
  function scheduleBackgroundChecks(): void {
    if (!startupCheckElapsed)
      startupTimer ??= setTimeout(() => {
        startupTimer = undefined
        startupCheckElapsed = true
        void runAutomaticCheck('Failed to check for updates:')
      }, STARTUP_CHECK_DELAY_MS)
    // `??=` keeps a running timer, so scheduling twice doesn't double the checks.
    periodicTimer ??= setInterval(
      () => void runAutomaticCheck('Periodic update check failed:'),
      PERIODIC_CHECK_INTERVAL_MS,
    )
  }
  function cancelBackgroundChecks(): void {
    clearTimeout(startupTimer)
    clearInterval(periodicTimer)
    // Must be cleared, or `??=` would never start new timers.
    startupTimer = periodicTimer = undefined
  }

  scheduleBackgroundChecks()
  return {
    async getPreferences(): Promise<UpdaterPreferences> {
      await preferencesReady
      return preferences
    },
    async setAutomaticUpdates(automaticUpdates: boolean): Promise<UpdaterPreferences> {
      await preferencesReady
      const wasEnabled = preferences.automaticUpdates
      // If saving throws, the preference in memory and the timers stay as they were.
      saveUpdaterPreferences(preferencesPath, { automaticUpdates })
      preferences = { automaticUpdates }
      if (!automaticUpdates) cancelBackgroundChecks()
      else if (!wasEnabled) {
        // Turned on after the first 5 seconds, it checks at once. Turned off and on within them,
        // it waits a new 5 seconds.
        if (startupCheckElapsed) void runAutomaticCheck('Failed to check for updates:')
        scheduleBackgroundChecks()
      }
      return preferences
    },
  }
}
