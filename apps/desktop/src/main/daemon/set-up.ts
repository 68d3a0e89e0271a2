import { existsSync } from 'node:fs'
import { hostname } from 'node:os'
import { join } from 'node:path'
import { app, BrowserWindow, net, shell } from 'electron'
import type { DaemonActionResult } from '@quorvel/core/desktop/bridge.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { applicationFolder, resourceFile } from '../application-files.ts'
import { getEffectiveLocale } from '../locale.ts'
import { answer, hear, push, type Sender } from '../page-door.ts'
import { runProgram } from '../run-program.ts'
import { AccountSync } from './account-sync.ts'
import { DaemonManager } from './daemon-manager.ts'
import { focusEnvironment } from './environment-focus.ts'
import { filesOf } from './health.ts'
import { restartDaemon, startDaemon, stopDaemon, updateInProgressResult } from './lifecycle.ts'
import { LogTail } from './log-tail.ts'
import { loadPrefs, parseDaemonPrefs, savePrefs } from './preferences.ts'
import { quorvelFolder } from './profile-files.ts'
import { createDaemonQuitHandler, quitSteps } from './quit-guard.ts'
import { probeLocalRuntimes } from './runtime-probe.ts'
import { fetchHealth } from './status.ts'
import { observeDaemonBoundary, StatusPoll } from './status-poll.ts'
import { desktopSpawnEnv } from './tool/child-environment.ts'
import { createToolInstall } from './tool/install.ts'
import { binaryName, createToolResolution } from './tool/resolution.ts'
import { createUpdateHold } from './update-install.ts'
import { ensureRunningDaemonVersionMatches } from './version-match.ts'

const textIn = (value: unknown, field: string): string => {
  const text = isRecord(value) ? value[field] : undefined
  if (typeof text !== 'string' || !text) throw new Error(`${field} is missing`)
  return text
}

const firstPageTimeLimit = 5000

/** Delays the daemon at start-up, so that it doesn't compete with the first page for the processor. */
const firstPageHasLoaded = () =>
  new Promise<void>((resolve) => {
    const [window] = BrowserWindow.getAllWindows()
    if (window) {
      window.webContents.once('did-finish-load', () => resolve())
      setTimeout(resolve, firstPageTimeLimit)
    } else resolve()
  })

/** Creates the service for this machine's daemon. `loginShellPath` resolves once PATH is set for child processes. */
export function createDaemonService(loginShellPath: Promise<void>) {
  let statusWindows: () => BrowserWindow[] = () => []
  const { platform, arch } = process
  const userData = app.getPath('userData')
  const request = (address: string, options?: RequestInit) => net.fetch(address, options)
  const managedCliPath = join(userData, 'bin', binaryName(platform))
  const tool = createToolResolution({
    platform,
    run: runProgram,
    bundledCliPath: resourceFile('bin', binaryName(platform)),
    managedCliPath,
    ensureManagedCli: createToolInstall({ platform, arch, request, run: runProgram, managedCliPath }).ensureManagedCli,
    searchPath: () => loginShellPath.then(() => process.env['PATH'] ?? ''),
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
      for (const window of statusWindows()) push(window, 'daemon:status', status)
    },
  })
  const poll = new StatusPoll(manager)
  const accounts = new AccountSync(manager)
  const { lifecycleOperations: gate } = manager
  const logPath = () => {
    const profile = manager.ensureActiveProfile()
    return profile && filesOf(manager, profile).profileLogPath
  }
  const logTail = new LogTail(logPath)
  const isHeldForUpdate = () => manager.desiredRunningBeforeUpdateStop !== undefined

  /** Finds or installs the command-line tool. Until then the daemon's state is unknown. */
  async function bootstrapCli(): Promise<void> {
    manager.currentState = 'installing_cli'
    manager.surroundings.sendStatus({ state: 'installing_cli' })
    const path = await tool.resolveCliBinary()
    manager.currentState = path ? 'stopped' : 'cli_not_found'
    if (path) poll.startPolling()
    else manager.surroundings.sendStatus({ state: 'cli_not_found' })
  }

  async function setTargetApiUrl(value: unknown): Promise<void> {
    const address = (typeof value === 'string' && value.trim()) || undefined
    if (address === manager.targetApiBaseUrl) return
    console.log(`[daemon] target API URL set to ${address ?? '(none)'}`)
    manager.setDesiredDaemonRunning(false)
    accounts.overtake()
    manager.targetApiBaseUrl = address
    await poll.pollOnce()
  }

  async function autoStart(): Promise<void> {
    const isOff = () => manager.quitting || manager.autoStartSuppressedAfterQuit || manager.stoppedByUser
    const prefs = loadPrefs(userData)
    if (isOff()) return
    manager.setDesiredDaemonRunning(prefs.autoStart)
    if (!prefs.autoStart) return
    await gate.runForeground(async () => {
      if (isOff() || !(await tool.resolveCliBinary())) return
      const status = await fetchHealth(manager)
      if (isOff()) return
      observeDaemonBoundary(manager, status)
      if (status.state === 'running') await ensureRunningDaemonVersionMatches(manager)
      else await startDaemon(manager)
    })
  }

  /** Wraps a start or restart that the user requested. */
  const startedByHand = (operation: () => Promise<DaemonActionResult>) => () => {
    if (isHeldForUpdate()) return updateInProgressResult(manager)
    manager.externalDaemonObserved = false
    manager.setDesiredDaemonRunning(true, true)
    return gate.runForeground(operation)
  }

  function stop(): Promise<DaemonActionResult> | DaemonActionResult {
    if (isHeldForUpdate()) {
      manager.desiredRunningBeforeUpdateStop = false
      return { success: true }
    }
    manager.setDesiredDaemonRunning(false, true)
    return gate.runForeground(() => stopDaemon(manager))
  }

  async function openLogFile(): Promise<DaemonActionResult> {
    const path = logPath()
    if (!path || !existsSync(path)) return { success: false, error: manager.errorCopy.logFileNotFound }
    const error = await shell.openPath(path)
    return error ? { success: false, error } : { success: true }
  }

  function registerLogStream(): void {
    let logTailOwner: Sender['page'] | undefined
    hear('daemon:start-log-stream', (_, { window, page }) => {
      logTailOwner = page
      void logTail.startLogTail({
        isGone: () => window.isDestroyed() || page.isDestroyed(),
        send: (line) => push(window, 'daemon:log-line', line),
      })
    })
    hear('daemon:stop-log-stream', (_, { page }) => {
      if (page !== logTailOwner) return
      logTailOwner = undefined
      logTail.stopLogTail()
    })
  }

  function registerChannels(): void {
    answer('daemon:set-target-api-url', setTargetApiUrl)
    answer(
      'daemon:start',
      startedByHand(() => startDaemon(manager)),
    )
    answer(
      'daemon:restart',
      startedByHand(() => restartDaemon(manager)),
    )
    answer('daemon:stop', stop)
    answer('daemon:get-status', () => fetchHealth(manager))
    answer('daemon:probe-runtimes', () => probeLocalRuntimes(manager))
    answer('daemon:focus-environment', (key) => focusEnvironment(manager, key))
    answer('daemon:get-host-name', hostname)
    answer('daemon:sync-token', async (value) => {
      const { profile, userChanged } = await accounts.syncToken(textIn(value, 'token'), textIn(value, 'userId'))
      if (userChanged) await accounts.restartDaemonAfterUserSwitch(profile)
    })
    answer('daemon:clear-token', () => {
      manager.setDesiredDaemonRunning(false, true)
      return accounts.clearToken()
    })
    answer('daemon:reauthenticate', (value) => {
      const [token, userId] = [textIn(value, 'token'), textIn(value, 'userId')]
      manager.setDesiredDaemonRunning(true, true)
      return gate.runForeground(() => accounts.reauthenticate(token, userId))
    })
    answer('daemon:is-cli-installed', async () => (await tool.resolveCliBinary()) !== undefined)
    answer('daemon:retry-install', () => {
      tool.forget()
      return gate.runForeground(bootstrapCli)
    })
    answer('daemon:get-prefs', () => loadPrefs(userData))
    answer('daemon:set-prefs', (value) => {
      const prefs = { ...loadPrefs(userData), ...parseDaemonPrefs(value) }
      savePrefs(userData, prefs)
      return prefs
    })
    answer('daemon:auto-start', autoStart)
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
      statusWindows = windows
      registerChannels()
      manager.surroundings.sendStatus({ state: manager.currentState })
      gate
        .runBackground(() => firstPageHasLoaded().then(bootstrapCli))
        .catch((error: unknown) => console.error('[daemon] tool bootstrap failed:', error))

      const steps = quitSteps(
        manager,
        poll,
        { dialogWindow, all: () => BrowserWindow.getAllWindows(), mainWindows: windows },
        { loadPrefs: () => loadPrefs(userData), stopLogTail: () => logTail.stopLogTail() },
      )
      const guardQuit = createDaemonQuitHandler(steps)
      app.on('before-quit', (event) => {
        if (event.defaultPrevented) return
        if (!isHeldForUpdate()) {
          guardQuit(event)
          return
        }
        manager.setDesiredDaemonRunning(false)
        poll.stopPolling()
        logTail.stopLogTail()
      })
    },
  }
}
