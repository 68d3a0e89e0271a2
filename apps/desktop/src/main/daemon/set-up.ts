/*
 * Assembles the daemon service and connects it to the pages and to the app's life cycle. Creating
 * the service builds the objects that work on one shared manager, but no page request is answered
 * until the set-up method has registered the channels. That method then sends a first status,
 * prepares the command line tool in the background and attaches the quit handlers. Requests travel
 * from a channel to a function that receives the manager, and status updates travel back to the
 * windows chosen at set-up.
 */
import { existsSync } from 'node:fs'
import { hostname } from 'node:os'
import { join } from 'node:path'
import { app, BrowserWindow, net, shell } from 'electron'
import type { DaemonActionResult } from '@quorvel/core/desktop/bridge.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { applicationFolder, resourceFile } from '../application-files.ts'
import { getEffectiveLocale } from '../locale.ts'
import { answer, hear, sendToLiveRenderer, type Sender } from '../page-door.ts'
import { runProgram } from '../run-program.ts'
import { AccountSync } from './account-sync.ts'
import { DaemonManager } from './daemon-manager.ts'
import { focusEnvironment } from './environment-focus.ts'
import { filesOf } from './health.ts'
import { restartDaemon, startDaemon } from './lifecycle.ts'
import { LogTail } from './log-tail.ts'
import { autoStart, bootstrapCli, setTargetApiUrl, startByHand, stopByHand } from './page-requests.ts'
import { loadPrefs, parseDaemonPrefs, savePrefs } from './preferences.ts'
import { quorvelFolder } from './profile-files.ts'
import { createDaemonQuitHandler, quitSteps } from './quit-guard.ts'
import { probeLocalRuntimes } from './runtime-probe.ts'
import { fetchHealth } from './status.ts'
import { StatusPoll } from './status-poll.ts'
import { desktopSpawnEnv } from './tool/child-environment.ts'
import { createToolInstall } from './tool/install.ts'
import { binaryName, createToolResolution } from './tool/resolution.ts'
import { createUpdateHold } from './update-install.ts'

/**
 * Values from a page have no guaranteed shape. An empty string counts as missing, and the error
 * names only the field, so a token doesn't end up in the message.
 */
const textIn = (value: unknown, field: string): string => {
  const text = isRecord(value) ? value[field] : undefined
  if (typeof text !== 'string' || !text) throw new Error(`${field} is missing`)
  return text
}

const firstPageTimeLimit = 5000

/** Delays the daemon at start-up, so that it doesn't compete with the first page for the processor. */
const firstPageHasLoaded = () =>
  new Promise<void>((resolve) => {
    // Whichever comes first, the load event or the timer, settles the promise, and the later one
    // has no effect. The timer also covers a page that had finished loading before the listener
    // was added. Without a window there is nothing to wait for.
    const [window] = BrowserWindow.getAllWindows()
    if (window) {
      window.webContents.once('did-finish-load', () => resolve())
      setTimeout(resolve, firstPageTimeLimit)
    } else resolve()
  })

/** Creates the service for this machine's daemon. `loginShellPath` resolves once PATH is set for child processes. */
export function createDaemonService(loginShellPath: Promise<void>) {
  // Empty until set-up, so a status sent earlier reaches no window. The function is called again
  // for each status, so the list of windows may change over time.
  let statusWindows: () => BrowserWindow[] = () => []
  const { platform, arch } = process
  const userData = app.getPath('userData')
  const unstored = { cache: 'no-store' } as const // keeps responses, such as new access tokens, off the disk
  // `unstored` is spread last, so a caller's options can't switch the cache back on.
  const request = (address: string, options?: RequestInit) => net.fetch(address, { ...options, ...unstored })
  const managedCliPath = join(userData, 'bin', binaryName(platform))
  const tool = createToolResolution({
    platform,
    run: runProgram,
    bundledCliPath: resourceFile('bin', binaryName(platform)),
    managedCliPath,
    ensureManagedCli: createToolInstall({ platform, arch, request, run: runProgram, managedCliPath }).ensureManagedCli,
    // PATH is read after the promise has resolved. Reading it while this object is built could
    // give the value from before the login shell was consulted.
    searchPath: () => loginShellPath.then(() => process.env['PATH'] ?? ''),
    // `manager` is declared further down. The arrow function delays the access, which would throw
    // if it took place before that declaration has run.
    isQuitting: () => manager.quitting,
  })
  const manager: DaemonManager = new DaemonManager({
    platform,
    now: Date.now,
    quorvelFolder: quorvelFolder(),
    userData,
    request,
    run: runProgram,
    tool,
    spawnEnvironment: () => loginShellPath.then(() => desktopSpawnEnv(applicationFolder())),
    currentLanguage: getEffectiveLocale,
    sendStatus(status) {
      for (const window of statusWindows()) sendToLiveRenderer(window, 'daemon:status', status)
    },
  })
  // The constructor also installs `scheduleStatusRefresh` on the manager, so the poll has to exist
  // before other code asks for a refresh.
  const poll = new StatusPoll(manager)
  const accounts = new AccountSync(manager)
  const { lifecycleOperations: gate } = manager
  // Worked out at each call, because the active profile can change while the service lives.
  const logPath = () => {
    const profile = manager.ensureActiveProfile()
    return profile && filesOf(manager, profile).profileLogPath
  }
  const logTail = new LogTail(logPath)

  async function openLogFile(): Promise<DaemonActionResult> {
    const path = logPath()
    if (!path || !existsSync(path)) return { success: false, error: manager.errorCopy.logFileNotFound }
    // `openPath` reports a failure as text in its result and doesn't reject for it.
    const error = await shell.openPath(path)
    return error ? { success: false, error } : { success: true }
  }

  function registerLogStream(): void {
    // There is one log tail for all pages, and it belongs to the page that started it last. If
    // page A starts, then page B, a late stop from A is ignored and B keeps its stream.
    let logTailOwner: Sender['page'] | undefined
    hear('daemon:start-log-stream', (_, { window, page }) => {
      logTailOwner = page
      void logTail.startLogTail({
        isGone: () => window.isDestroyed() || page.isDestroyed(),
        send: (line) => sendToLiveRenderer(window, 'daemon:log-line', line),
      })
    })
    hear('daemon:stop-log-stream', (_, { page }) => {
      if (page !== logTailOwner) return
      logTailOwner = undefined
      logTail.stopLogTail()
    })
  }

  function registerChannels(): void {
    answer('daemon:set-target-api-url', (address) => setTargetApiUrl(manager, accounts, poll, address))
    answer('daemon:start', () => startByHand(manager, startDaemon))
    answer('daemon:restart', () => startByHand(manager, restartDaemon))
    answer('daemon:stop', () => stopByHand(manager))
    answer('daemon:get-status', () => fetchHealth(manager))
    answer('daemon:probe-runtimes', () => probeLocalRuntimes(manager))
    answer('daemon:focus-environment', (key) => focusEnvironment(manager, key))
    answer('daemon:get-host-name', hostname)
    answer('daemon:sync-token', async (value) => {
      // A new token for the same user doesn't lead to a restart here.
      const { profile, userChanged } = await accounts.syncToken(textIn(value, 'token'), textIn(value, 'userId'))
      if (userChanged) await accounts.restartDaemonAfterUserSwitch(profile)
    })
    answer('daemon:clear-token', () => {
      // Comes before the token is cleared, so that a poll in the meantime no longer tells the
      // recovery policy that the daemon should run.
      manager.setDesiredDaemonRunning(false, true)
      return accounts.clearToken()
    })
    answer('daemon:reauthenticate', (value) => {
      // Both fields are read first. If one is missing, this throws before the desired state has
      // changed.
      const [token, userId] = [textIn(value, 'token'), textIn(value, 'userId')]
      manager.setDesiredDaemonRunning(true, true)
      return gate.runForeground(() => accounts.reauthenticate(token, userId))
    })
    answer('daemon:is-cli-installed', async () => (await tool.resolveCliBinary()) !== undefined)
    answer('daemon:retry-install', () => {
      tool.forget()
      return gate.runForeground(() => bootstrapCli(manager, poll))
    })
    answer('daemon:get-prefs', () => loadPrefs(userData))
    answer('daemon:set-prefs', (value) => {
      // The later spread wins: fields parsed from the page's value replace the stored ones, and
      // fields it leaves out keep their stored value.
      const prefs = { ...loadPrefs(userData), ...parseDaemonPrefs(value) }
      savePrefs(userData, prefs)
      return prefs
    })
    answer('daemon:auto-start', () => autoStart(manager))
    answer('daemon:open-log-file', openLogFile)
    registerLogStream()
  }

  return {
    ...createUpdateHold(manager, poll),
    /** Takes the window that hosts dialogs and the windows that show the daemon's status. */
    setupDaemonManager(
      dialogWindow: () => BrowserWindow | undefined,
      windows: () => BrowserWindow[] = () => [dialogWindow()].filter((window) => window !== undefined),
    ): void {
      // Must precede the first `sendStatus` below, which would otherwise go to the initial empty
      // list.
      statusWindows = windows
      registerChannels()
      manager.surroundings.sendStatus({ state: manager.currentState })
      // The wait for the page is part of the background operation. Nothing awaits the result, so a
      // failure is caught here and only logged.
      gate
        .runBackground(() => firstPageHasLoaded().then(() => bootstrapCli(manager, poll)))
        .catch((error: unknown) => console.error('[daemon] tool bootstrap failed:', error))

      const steps = quitSteps(
        manager,
        poll,
        { dialogWindow, all: () => BrowserWindow.getAllWindows(), mainWindows: windows },
        () => loadPrefs(userData),
      )
      const guardQuit = createDaemonQuitHandler(steps)
      app.on('before-quit', (event) => {
        // Another listener has already cancelled this quit, so the app stays open and the daemon
        // is left alone.
        if (event.defaultPrevented) return
        if (!manager.isHeldForUpdate) {
          guardQuit(event)
          return
        }
        // While held for an update, the quit guard is skipped and the quit goes ahead. Clearing
        // the wish and the timers keeps the poll from starting a recovery while the app closes.
        manager.setDesiredDaemonRunning(false)
        poll.stopPolling()
      })
      // `before-quit` can still be cancelled, so the log stream ends only at this later event.
      app.on('will-quit', () => logTail.stopLogTail())
    },
  }
}
