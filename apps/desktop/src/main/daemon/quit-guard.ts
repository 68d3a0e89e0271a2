/*
 * Holds back a quit until the daemon has been stopped or the user has agreed to leave it. The
 * handler contains only the order of events: it prevents the first quit, runs the steps, and then
 * quits again with a flag set that lets the second event through. `quitSteps` supplies the real
 * steps, which share the list of hidden windows and the wish to run from before the quit. A pause
 * is undone by `resume` whenever the application stays open, even if the quit is cancelled after
 * the daemon has stopped.
 */
import { app, BrowserWindow, dialog, type MessageBoxOptions } from 'electron'
import type { DaemonPrefs } from '@quorvel/core/desktop/bridge.ts'
import { createQuitWatchdog } from '../quit-watchdog.ts'
import type { DaemonManager } from './daemon-manager.ts'
import { daemonStatusAlive, fetchProfileHealth, filesOf, isExternal } from './health.ts'
import { stopDaemon } from './lifecycle.ts'
import { daemonPidIsConfirmedAbsent } from './profile-files.ts'
import { quitConfirmationOptions, quitFailureOptions } from './quit-dialogs.ts'
import type { StatusPoll } from './status-poll.ts'

export interface DaemonQuitSteps {
  loadPrefs: () => DaemonPrefs
  pause: () => void
  resume: (restoresDesired: boolean) => void
  /** Resolves with false if the user cancels. Rejects if the daemon could not be stopped. */
  stop: () => Promise<boolean>
  confirmIgnore: (failure: unknown) => Promise<boolean>
  /** Quits the application. Calls `onCancel` if the quit is cancelled, for example by a page with unsaved text. */
  quit: (onCancel: () => void) => void
}

/** Delays quitting until the daemon is stopped, if it should stop with the application. */
export function createDaemonQuitHandler(steps: DaemonQuitSteps): (event: { preventDefault(): void }) => void {
  let isBusy = false
  let isReady = false
  /** Call it when a quit is cancelled. Shows the hidden windows again and lets the daemon run. */
  let resume = () => {}

  async function mayQuit(): Promise<boolean> {
    // Forgets the previous quit, so that cancelling one with `autoStop` off has nothing to undo.
    resume = () => {}
    if (!steps.loadPrefs().autoStop) return true
    steps.pause()
    let restoresDesired = true
    // Reads `restoresDesired` when it is called, so it sees the change made after a failed stop.
    resume = () => steps.resume(restoresDesired)
    let mayGo = false
    try {
      try {
        mayGo = await steps.stop()
      } catch (failure) {
        // Set before the question, because choosing to stay must not start a daemon that has just
        // failed to stop.
        restoresDesired = false
        mayGo = await steps.confirmIgnore(failure)
      }
    } finally {
      // Also reached if `confirmIgnore` itself throws. `mayGo` is then still false, and the
      // application becomes usable again.
      if (!mayGo) resume()
    }
    return mayGo
  }

  return (event) => {
    if (isReady) return
    event.preventDefault()
    // A repeated quit is still prevented, but it doesn't open a second dialog.
    if (isBusy) return
    isBusy = true
    mayQuit()
      .then((mayGo) => {
        if (!mayGo) return
        // Must come before `quit`, which raises the same event again.
        isReady = true
        steps.quit(() => {
          isReady = false
          resume()
        })
      })
      .catch((error: unknown) => console.error('[daemon] quit interrupted:', error))
      .finally(() => (isBusy = false))
  }
}

export interface QuitWindows {
  dialogWindow: () => BrowserWindow | undefined
  all: () => BrowserWindow[]
  mainWindows: () => BrowserWindow[]
}

/** Connects the quit handler to the real daemon and windows. */
export function quitSteps(
  manager: DaemonManager,
  poll: StatusPoll,
  windows: QuitWindows,
  loadPrefs: () => DaemonPrefs,
): DaemonQuitSteps {
  const { surroundings } = manager
  let desiredBeforeQuit = false
  let hidden: BrowserWindow[] = []
  const watchQuit = createQuitWatchdog()
  const showHidden = () => {
    for (const window of hidden) {
      // A window may have been closed or shown again since it was hidden.
      if (window.isDestroyed() || window.isVisible()) continue
      // Don't take the focus from the window that has cancelled the quit: the person may already be typing there.
      if (BrowserWindow.getFocusedWindow()) window.showInactive()
      else window.show()
    }
    hidden = []
  }
  const ask = async (options: MessageBoxOptions) => {
    const window = windows.dialogWindow()
    const isThere = window && !window.isDestroyed() && window.isVisible()
    const { response } = await (isThere ? dialog.showMessageBox(window, options) : dialog.showMessageBox(options))
    // Index 1 is the second button in both dialogs, the one that goes on with the quit.
    return response === 1
  }
  const look = async () => {
    const profile = manager.ensureActiveProfile()
    const health = profile && (await fetchProfileHealth(manager, profile))
    const isHealthy = daemonStatusAlive(health?.status)
    // A function, so that the process file is read at the moment of asking and not at all when the
    // health answer is enough.
    const isConfirmedAbsent = () => !profile || daemonPidIsConfirmedAbsent(filesOf(manager, profile))
    return { profile, health, isHealthy, isConfirmedAbsent }
  }

  return {
    loadPrefs,
    pause() {
      // Has to be read before the wish is cleared two lines below.
      desiredBeforeQuit = manager.desiredDaemonRunning
      manager.quitting = true
      manager.setDesiredDaemonRunning(false)
      poll.stopPolling()
    },
    resume(restoresDesired) {
      showHidden()
      // Keeps `autoStart` from starting the daemon when the next window opens.
      if (!restoresDesired) manager.autoStartSuppressedAfterQuit = true
      manager.quitting = false
      manager.setDesiredDaemonRunning(restoresDesired && desiredBeforeQuit)
      poll.startPolling()
      if (windows.mainWindows().length === 0) app.emit('activate')
    },
    async stop() {
      const { profile, health, isHealthy, isConfirmedAbsent } = await look()
      // Without a profile there is nothing to stop, and a daemon managed from outside is left
      // running.
      if (!profile || (health && isExternal(manager, health))) return true
      const count = health?.active_task_count
      // A count that is missing, fractional or negative is treated as unknown, not as zero.
      const activeRuns = isHealthy && Number.isInteger(count) && (count as number) >= 0 ? count : undefined
      const wasRunning = manager.currentState === 'running' || manager.currentState === 'starting'
      // A healthy daemon with 0 runs is stopped without a question; one with 2 runs or an unknown
      // count isn't. If it doesn't answer, the last known state or a process that may still exist
      // is enough to ask.
      const mayHaveRuns = isHealthy ? activeRuns !== 0 : wasRunning || !isConfirmedAbsent()
      if (mayHaveRuns && !(await ask(quitConfirmationOptions(surroundings.currentLanguage(), activeRuns)))) return false
      if (!surroundings.tool.cachedCliBinary) {
        // Without the tool the daemon can't be stopped, which matters only if it may still be
        // there. The error leads to `confirmIgnore`.
        if (!isHealthy && isConfirmedAbsent()) return true
        throw new Error(manager.errorCopy.cliNotAvailable)
      }
      const window = windows.dialogWindow()
      const showProgress = (progress: number) => {
        if (window && !window.isDestroyed()) window.setProgressBar(progress)
      }
      showProgress(2) // a value above 1 shows indeterminate progress
      // Remembers only the visible windows, so that a cancelled quit doesn't reveal those that
      // were hidden before.
      hidden = windows.all().filter((open) => !open.isDestroyed() && open.isVisible())
      for (const open of hidden) open.hide()
      try {
        const { success, error } = await manager.lifecycleOperations.runForeground(() =>
          stopDaemon(manager, { force: true }),
        )
        if (!success) throw new Error(error || manager.errorCopy.couldNotStopDaemon)
      } finally {
        showProgress(-1)
      }
      return true
    },
    async confirmIgnore(failure) {
      console.error('[daemon] could not stop on quit:', failure)
      showHidden()
      const { profile, isHealthy, isConfirmedAbsent } = await look()
      // Looks again instead of relying on the error, because the daemon may have ended although
      // stopping it failed.
      const isStopped = Boolean(profile) && !isHealthy && isConfirmedAbsent()
      return ask(quitFailureOptions(surroundings.currentLanguage(), isStopped))
    },
    quit(onCancel) {
      app.quit()
      watchQuit(onCancel)
    },
  }
}
