/*
 * Tests the updater as pages see it: `setUp` registers the real handlers with a fake page door,
 * `ask` calls them, and `main.pushed` collects what is sent to the windows. Electron and the
 * update service are fakes, while the preference file is a real one in a temporary folder. Timers
 * are faked, so hours pass at once.
 */
import { EventEmitter } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { AppUpdater } from 'electron-updater'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setupAutoUpdater } from './auto-updater.ts'
import { BUSY_INSTALL_COPY, createBusyInstallPrompt } from './busy-install-prompt.ts'
import { classifyUpdaterError } from './classify-updater-error.ts'
import type { DaemonInstallGate } from './gated-install.ts'
import { parseUpdaterPreferences } from './updater-preferences.ts'

/** Fakes of the application, its pages and the update service. */
const main = vi.hoisted(() => ({
  userData: '',
  answers: new Map<string, (value?: unknown) => unknown>(),
  pushed: [] as unknown[],
  listeners: new Map<string, (event: { preventDefault(): void }) => void>(),
  // Replaced by a new mock before each test.
  quit: (): void => {},
}))
// The functions look up `main` when they are called, so they see the values that `beforeEach` sets
// later.
vi.mock('electron', () => ({
  app: {
    getPath: () => main.userData,
    getVersion: () => '1.0.0',
    // Keeps the latest listener for each event, so each Windows setup replaces the quit handler of
    // the one before.
    on: (name: string, listener: () => void) => main.listeners.set(name, listener),
    quit: () => main.quit(),
  },
}))
vi.mock('../page-door.ts', () => ({
  answer: (channel: string, work: (value?: unknown) => unknown) => main.answers.set(channel, work),
  sendToLiveRenderer: (_window: unknown, channel: string, value: unknown) => main.pushed.push([channel, value]),
}))

/**
 * Has just the members that these tests use. It is a real emitter, so a test can play the
 * service's events with `emit`.
 */
class Service extends EventEmitter {
  autoInstallOnAppQuit = true
  /**
   * Has no `downloadPromise`; the tests report the download through events instead.
   */
  checkForUpdates = vi.fn(async () => ({ isUpdateAvailable: true, updateInfo: { version: '2.0.0' } }))
  quitAndInstall = vi.fn(() => {})
}
let service: Service
const ask = (channel: string, value?: unknown) => main.answers.get(channel)?.(value)
const preferences = () => join(main.userData, 'updater-preferences.json')

beforeEach(() => {
  // Only the timers are faked, so reading the preference file still completes.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  main.userData = mkdtempSync(join(tmpdir(), 'quorvel-updater-'))
  main.pushed = []
  main.quit = vi.fn(() => {})
  service = new Service()
  // Keeps expected failures out of the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  vi.useRealTimers()
  rmSync(main.userData, { recursive: true, force: true })
})

/**
 * One window is enough, and it can be an empty object because the fake page door ignores it.
 */
const setUp = (daemonGate?: DaemonInstallGate, platform: NodeJS.Platform = 'linux') =>
  setupAutoUpdater(() => [{} as never], {
    ...(daemonGate && { daemonGate }),
    platform,
    loadService: async () => service as unknown as AppUpdater,
  })
/**
 * Lets pending promises run without moving the clock forward.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

it('checks after the start and every hour, unless that is turned off', async () => {
  writeFileSync(preferences(), '{"automaticUpdates":false}')
  setUp()
  // The answer waits for the file, so the preference is loaded before the clock moves.
  expect(await ask('updater:get-preferences')).toEqual({ automaticUpdates: false })
  await vi.advanceTimersByTimeAsync(60 * 60 * 1000)
  // Both the startup timer and the hourly timer have fired by now, and neither led to a check.
  expect(service.checkForUpdates).not.toHaveBeenCalled()
  await ask('updater:set-automatic-updates', true)
  await settle()
  expect(service.checkForUpdates).toHaveBeenCalledTimes(1) // the delayed first check runs at once
  await vi.advanceTimersByTimeAsync(60 * 60 * 1000)
  // The hourly timer was never cancelled, so it now finds updates turned on and makes the second
  // check.
  expect(service.checkForUpdates).toHaveBeenCalledTimes(2)
  expect(JSON.parse(readFileSync(preferences(), 'utf8'))).toEqual({ automaticUpdates: true })
  await expect(ask('updater:set-automatic-updates', 'yes')).rejects.toThrow('automaticUpdates must be a boolean')
})

it('gives two callers one check, and tells the pages how the download goes', async () => {
  setUp()
  // Also loads the service and attaches the listeners, which the events below need.
  const both = await Promise.all([ask('updater:check'), ask('updater:check')])
  expect(both[0]).toMatchObject({ ok: true, currentVersion: '1.0.0', latestVersion: '2.0.0', available: true })
  expect(service.checkForUpdates).toHaveBeenCalledOnce()
  // No download is running yet, so this must not appear among the messages.
  service.emit('error', new Error('before any download'))
  service.emit('update-available', { version: '2.0.0' })
  service.emit('download-progress', { percent: 12.5, total: 1 })
  service.emit('error', Object.assign(new Error('no'), { statusCode: 503 }))
  service.emit('update-downloaded', { version: '2.0.0', releaseNotes: 'New' })
  // The order counts: each new state is sent before the news about the same event. The progress
  // message drops `total`, and status 503 becomes 'unavailable'.
  expect(main.pushed).toEqual([
    ['updater:download-state', { status: 'downloading', version: '2.0.0' }],
    ['updater:update-available', { version: '2.0.0', releaseNotes: undefined }],
    ['updater:download-progress', { percent: 12.5 }],
    ['updater:download-state', { status: 'error', reason: 'unavailable' }],
    ['updater:download-state', { status: 'downloaded', version: '2.0.0' }],
    ['updater:update-downloaded', { version: '2.0.0', releaseNotes: 'New' }],
  ])
  // The first check has ended, so this request starts a new one and meets the failure.
  service.checkForUpdates.mockRejectedValue(new Error('net::ERR_INTERNET_DISCONNECTED'))
  expect(await ask('updater:check')).toMatchObject({ ok: false, reason: 'network' })
})

it.each([
  [{ code: 'ERR_UPDATER_CHANNEL_FILE_NOT_FOUND' }, 'unavailable'],
  [{ statusCode: '504' }, 'unavailable'],
  [new Error('getaddrinfo ENOTFOUND feed'), 'network'],
  [new Error('ENOTFOUNDATION'), 'unknown'],
  ['ENOTFOUND', 'unknown'],
  [undefined, 'unknown'],
])('takes %s for %s', (error, reason) => expect(classifyUpdaterError(error)).toBe(reason))

// Two of the texts are not valid JSON, and the other two are valid but hold no boolean.
it('reads a broken preference file as automatic updates', () => {
  for (const text of ['', '[]', '{"automaticUpdates":"no"}', '{'])
    expect(parseUpdaterPreferences(text).automaticUpdates).toBe(true)
})

/** Sets up Windows with a daemon that has this number of active runs. */
function setUpOnWindows(activeTasks: number, agrees = false) {
  // The first `prepare` reports active runs as busy. The one that may interrupt them succeeds, as
  // it does after the user has agreed.
  const gate = {
    prepare: vi.fn(async ({ interruptActiveTasks }: { interruptActiveTasks: boolean }) =>
      activeTasks > 0 && !interruptActiveTasks ? { kind: 'busy' as const, activeTasks } : { kind: 'ready' as const },
    ),
    resumeAfterAbortedInstall: vi.fn(() => {}),
    confirmInstallWhileBusy: vi.fn(async () => agrees),
  }
  setUp(gate, 'win32')
  return gate
}
/**
 * Plays a quit and returns whether the handler prevented it. On false, the application would
 * really have quit.
 */
async function quit(): Promise<boolean> {
  const preventDefault = vi.fn(() => {})
  main.listeners.get('before-quit')?.({ preventDefault })
  await settle()
  return preventDefault.mock.calls.length > 0
}

// `resumed` is the count right after the request: the daemon resumes at once if the user declines,
// but not while an installation is starting.
it.each([
  { runs: 0, agrees: false, asked: 0, installed: 1, resumed: 0 },
  { runs: 2, agrees: false, asked: 1, installed: 0, resumed: 1 },
  { runs: 2, agrees: true, asked: 1, installed: 1, resumed: 0 },
])('on Windows, with $runs runs and a yes of $agrees, installs $installed times', async (the) => {
  const gate = setUpOnWindows(the.runs, the.agrees)
  // Two requests at the same time must share one installation and one question.
  await Promise.all([ask('updater:install'), ask('updater:install')])
  const { confirmInstallWhileBusy, resumeAfterAbortedInstall } = gate
  const calls = [confirmInstallWhileBusy, service.quitAndInstall, resumeAfterAbortedInstall].map(
    ({ mock }) => mock.calls.length,
  )
  expect(calls).toEqual([the.asked, the.installed, the.resumed])
  // The application keeps running, as if another handler had cancelled the quit.
  await vi.advanceTimersByTimeAsync(10_000)
  // After a refusal the count was already 1 and stays there. After an installation, the watchdog
  // notices that the quit never happened and resumes the daemon.
  expect(resumeAfterAbortedInstall).toHaveBeenCalledTimes(1)
})

it.each([
  { runs: 0, installsOnQuit: true },
  { runs: 1, installsOnQuit: false },
])('on Windows, a quit with $runs runs asks nobody and installs: $installsOnQuit', async ({ runs, installsOnQuit }) => {
  const gate = setUpOnWindows(runs)
  expect(await quit()).toBe(false) // no update has been downloaded
  await ask('updater:check')
  service.emit('update-downloaded', { version: '2.0.0' })
  // The first quit is held back while the daemon is prepared.
  expect(await quit()).toBe(true)
  // The handler then quits again by itself, without a question even if a run is active.
  expect([main.quit, gate.confirmInstallWhileBusy].map((called) => vi.mocked(called).mock.calls.length)).toEqual([1, 0])
  // With an active run, the option is switched off so that this quit leaves the update
  // uninstalled.
  expect(service.autoInstallOnAppQuit).toBe(installsOnQuit)
  // The handler lets its own second quit through; otherwise the application could never close.
  expect(await quit()).toBe(false)
})

it('asks in the language of the application', async () => {
  // Answers with the first button, which installs.
  const showMessageBox = vi.fn(async () => ({ response: 0 }))
  expect(await createBusyInstallPrompt(showMessageBox, () => 'en')(2)).toBe(true)
  expect(showMessageBox).toHaveBeenCalledWith(
    expect.objectContaining({ message: '2 runs are active on this device.', defaultId: 1, cancelId: 1 }),
  )
  // The singular also changes the verb.
  expect(BUSY_INSTALL_COPY.en.message(1)).toBe('1 run is active on this device.')
})
