import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { DaemonStatus } from '@quorvel/core/desktop/bridge.ts'
import { AccountSync } from './account-sync.ts'
import { DaemonManager } from './daemon-manager.ts'
import { focusEnvironment } from './environment-focus.ts'
import { type DaemonHealth, filesOf, probeProfileHealth } from './health.ts'
import { restartDaemon, startDaemon, stopDaemon } from './lifecycle.ts'
import { OPERATION_BUSY } from './operation-gate.ts'
import { autoStart, stopByHand } from './page-requests.ts'
import { savePrefs } from './preferences.ts'
import { AUTH_PROBE_GRACE_MS, fetchHealth } from './status.ts'
import { StatusPoll } from './status-poll.ts'
import { createUpdateHold } from './update-install.ts'
import { ensureRunningDaemonVersionMatches } from './version-match.ts'

/**
 * The daemon's health endpoint and its profile folder are real. Tests stub the tool's commands and the server's
 * responses.
 */
let folder: string
let server: Server
let manager: DaemonManager
let health: DaemonHealth | undefined
let focusAnswer: { status: number; body?: object }
let now = 0
let commands: string[]
let pushed: DaemonStatus['state'][]
let serverAnswers: (address: string) => Response | Promise<Response>
let runTool: (command: string) => void
const serverUrl = 'https://work.example.com'

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'quorvel-daemon-'))
  health = undefined
  now = 1_000_000
  commands = []
  pushed = []
  runTool = () => {}
  serverAnswers = () => Response.json({})
  focusAnswer = { status: 204 }
  server = createServer(({ url, headers }, response) => {
    if (url === '/environments/focus') {
      const { status, body } = headers.origin === undefined ? focusAnswer : { status: 403, body: undefined }
      response.writeHead(status).end(body && JSON.stringify(body))
    } else if (health) response.end(JSON.stringify(health))
    else response.writeHead(503).end()
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  // Warm-up: the first request of a process is slow and could exceed the time limit of a health check.
  await fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
  manager = new DaemonManager({
    platform: 'linux',
    now: () => now,
    quorvelFolder: folder,
    userData: folder,
    request: async (address) => serverAnswers(address),
    async run(_, args) {
      commands.push(args.join(' '))
      runTool(args[1] ?? '')
      return ''
    },
    tool: {
      resolveCliBinary: async () => '/bin/quorvel',
      getCliBinaryVersion: async () => '1.2.1',
      cachedCliBinary: '/bin/quorvel',
      forget() {},
    },
    spawnEnvironment: async () => ({}),
    currentLanguage: () => 'en',
    sendStatus: ({ state }) => void pushed.push(state),
  })
  manager.currentState = 'stopped'
  manager.targetApiBaseUrl = serverUrl
})
afterEach(() => {
  server.close()
  rmSync(folder, { recursive: true, force: true })
})

const profile = () => manager.ensureActiveProfile()!
const files = () => filesOf(manager, profile())
function write(name: string, text: string) {
  mkdirSync(files().profileDir, { recursive: true })
  writeFileSync(join(files().profileDir, name), text)
}
/** Sets the response of the daemon's health endpoint. */
function daemonAnswers(answer: Partial<DaemonHealth> = {}) {
  const { pid = 71 } = answer
  health = { status: 'running', profile: profile().name, pid, server_url: serverUrl, os: 'linux', ...answer }
  write('daemon-port.json', JSON.stringify({ port: (server.address() as AddressInfo).port, pid }))
}

it.each<{ when: string; recorded?: DaemonHealth; fixed?: DaemonHealth; found: number | undefined }>([
  { when: 'the recorded port answers', recorded: { status: 'starting', profile: 'a', pid: 7 }, found: 7 },
  {
    when: 'the recorded port is another process’s',
    recorded: { status: 'running', profile: 'a', pid: 8 },
    fixed: { pid: 9 },
    found: 9,
  },
  { when: 'the recorded daemon has stopped', recorded: { status: 'stopped', profile: 'a', pid: 7 }, found: undefined },
  { when: 'the fixed port is another profile’s', fixed: { profile: 'b', pid: 9 }, found: undefined },
])('finds $found when $when', async ({ recorded, fixed, found }) => {
  const probe = async (port: number) => (port === 1 ? recorded : fixed)
  const answer = await probeProfileHealth('a', probe, () => ({ port: 1, pid: 7 }))
  expect(answer?.pid).toBe(found)
})

it('tells a daemon of this server from one of another, and fills in what it leaves out', async () => {
  daemonAnswers({ workspaces: [1, 2], os: 'windows', daemon_id: 'here' })
  expect(await fetchHealth(manager)).toMatchObject({
    state: 'running',
    agents: [],
    workspaceCount: 2,
    externallyManaged: true,
    daemonId: 'here',
  })
  daemonAnswers({ server_url: 'https://other.example.com' })
  expect(await fetchHealth(manager)).toEqual({ state: 'stopped' })
  manager.currentState = 'installing_cli'
  expect(await fetchHealth(manager)).toEqual({ state: 'installing_cli' })
})

it.each([
  { when: 'the server takes its token', status: 200, pid: 'none', state: 'starting' },
  { when: 'the server rejects its token', status: 401, pid: 'none', state: 'auth_expired' },
  { when: 'the server fails', status: 500, pid: 'alive', state: 'starting' },
  { when: 'its process has died', status: 200, pid: 'gone', state: 'stopped' },
])('a silent start is $state when $when', async ({ status, pid, state }) => {
  const asked = vi.fn(() => new Response('', { status }))
  serverAnswers = asked
  write('config.json', JSON.stringify({ token: 'qvp_x' }))
  if (pid !== 'none') write('daemon.pid', pid === 'alive' ? String(process.pid) : '999999999')
  expect(await startDaemon(manager)).toEqual({ success: true })
  expect(await fetchHealth(manager)).toMatchObject({ state: 'starting' })
  now += AUTH_PROBE_GRACE_MS
  expect(await fetchHealth(manager)).toMatchObject({ state })
  expect(await fetchHealth(manager)).toMatchObject({ state })
  expect(asked).toHaveBeenCalledOnce()
})

it('takes a daemon that has answered once and died for stopped, not for starting', async () => {
  await startDaemon(manager)
  daemonAnswers()
  expect(await fetchHealth(manager)).toMatchObject({ state: 'running' })
  health = undefined
  expect(await fetchHealth(manager)).toMatchObject({ state: 'stopped' })
})

it('starts, stops and restarts with the profile’s arguments, and never over a live daemon', async () => {
  const name = profile().name
  await restartDaemon(manager)
  expect(commands).toEqual([`daemon stop --profile ${name}`, `daemon start --profile ${name}`])
  expect(pushed).toEqual(['stopping', 'stopped', 'starting'])

  daemonAnswers({ status: 'starting' })
  commands = []
  expect(await startDaemon(manager)).toEqual({ success: true })
  daemonAnswers({ os: 'windows' }) // managed by another system, so not restarted
  expect([await stopDaemon(manager), await restartDaemon(manager)]).toEqual([{ success: true }, { success: true }])
  expect(commands).toEqual([])
  health = undefined
  manager.targetApiBaseUrl = 'https://other.example.com'
  await stopDaemon(manager)
  expect(commands).toEqual([`daemon stop --profile ${profile().name}`])

  manager.desiredRunningBeforeUpdateStop = true
  expect(await startDaemon(manager)).toEqual({
    success: false,
    error: 'An update is being installed. Try again shortly.',
  })
})

it('reports a failed start, and the pages see it stopped', async () => {
  runTool = () => {
    throw new Error('Nobody is signed in.')
  }
  expect(await startDaemon(manager)).toEqual({ success: false, error: 'Nobody is signed in.' })
  expect(pushed).toEqual(['starting', 'stopped'])
})

it.each<{ when: string; happen?: () => unknown; starts: number }>([
  { when: 'nothing speaks against it', starts: 1 },
  {
    when: 'the preferences turn it off',
    happen: () => savePrefs(folder, { autoStart: false, autoStop: false }),
    starts: 0,
  },
  { when: 'the user has stopped the daemon', happen: () => stopByHand(manager), starts: 0 },
  { when: 'the application quits', happen: () => (manager.quitting = true), starts: 0 },
])('starts the daemon $starts times for a new window when $when', async ({ happen, starts }) => {
  await happen?.()
  await autoStart(manager)
  expect(commands.filter((command) => command.startsWith('daemon start'))).toHaveLength(starts)
})

it('restarts a daemon of another version once it has no runs', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  daemonAnswers({ cli_version: '1.2.0', active_task_count: 2 })
  expect(await ensureRunningDaemonVersionMatches(manager)).toBe('deferred')
  expect(manager.pendingVersionRestart).toBe(true)
  daemonAnswers({ cli_version: '1.2.0', active_task_count: 0 })
  expect(await ensureRunningDaemonVersionMatches(manager)).toBe('restarted')
  daemonAnswers()
  expect(await ensureRunningDaemonVersionMatches(manager)).toBe('ok')
  expect(manager.pendingVersionRestart).toBe(false)
})

it.each([
  { key: 'editor', answer: { status: 204 }, result: { ok: true } },
  { key: 'editor', answer: { status: 404 }, result: { ok: false, reason: 'unsupported' } },
  { key: 'editor', answer: { status: 404, body: { reason: 'gone' } }, result: { ok: false, reason: 'gone' } },
  {
    key: 'editor',
    answer: { status: 500, body: { reason: 'odd', error: 'No window' } },
    result: { ok: false, reason: 'failed', error: 'No window' },
  },
  { key: '', answer: { status: 204 }, result: { ok: false, reason: 'failed', error: 'invalid environment key' } },
])('brings "$key" to the front: $result', async ({ key, answer, result }) => {
  expect(await focusEnvironment(manager, 'editor')).toEqual({ ok: false, reason: 'unavailable' })
  daemonAnswers()
  focusAnswer = answer
  expect(await focusEnvironment(manager, key)).toEqual(result)
})

it('lets one operation run at a time, in the order in which they were asked for', async () => {
  const { lifecycleOperations: gate } = manager
  const done: string[] = []
  const operation = (name: string) => async () => {
    await new Promise((resolve) => setTimeout(resolve, 5))
    done.push(name)
    return name
  }
  const failing = gate.runForeground(async () => {
    throw new Error('no')
  })
  const both = [gate.runForeground(operation('one')), gate.runForeground(operation('two'))]
  expect(await gate.runBackground(operation('background'))).toBe(OPERATION_BUSY)
  await expect(failing).rejects.toThrow('no')
  await Promise.all(both)
  expect(done).toEqual(['one', 'two'])
  expect(await gate.runBackground(operation('background'))).toBe('background')
  await expect(
    gate.runForeground(async () => {
      await new Promise((resolve) => setTimeout(resolve, 1))
      return gate.runForeground(operation('inner'))
    }),
  ).rejects.toThrow('cannot be called from inside a gated operation')
})

it('keeps a daemon at work when its person cancels an update, and brings back one that was stopped for it', async () => {
  const poll = new StatusPoll(manager)
  const hold = createUpdateHold(manager, poll)
  const prepare = (interruptActiveTasks: boolean) => hold.prepareDaemonForUpdateInstall({ interruptActiveTasks })
  manager.setDesiredDaemonRunning(true)
  daemonAnswers({ active_task_count: 2, pid: 999_999_999 }) // no process has this id
  expect(await prepare(false)).toEqual({ kind: 'busy', activeTasks: 2 })
  expect(await restartDaemon(manager)).toMatchObject({ success: false })
  hold.resumeDaemonAfterAbortedUpdateInstall()
  expect([commands, manager.desiredDaemonRunning]).toEqual([[], true])

  runTool = () => (health = undefined)
  await prepare(false)
  expect(await prepare(true)).toEqual({ kind: 'ready' })
  expect(commands).toEqual([`daemon stop --profile ${profile().name}`])
  expect(manager.desiredDaemonRunning).toBe(false)
  hold.resumeDaemonAfterAbortedUpdateInstall()
  expect(manager.desiredDaemonRunning).toBe(true)
  poll.stopPolling()
})

it('mints one token for each person, keeps it to this account, and leaves other settings alone', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  let minted = 0
  serverAnswers = () => Response.json({ token: `qvp_${(minted += 1)}` })
  write('config.json', JSON.stringify({ app_url: 'kept' }))
  chmodSync(join(files().profileDir, 'config.json'), 0o644)
  const accounts = new AccountSync(manager)
  // Two windows sign in at the same time, then another sync follows.
  const both = await Promise.all([accounts.syncToken('session', 'mira'), accounts.syncToken('session', 'mira')])
  await accounts.syncToken('session', 'mira')
  expect([minted, ...both.map(({ userChanged }) => userChanged)]).toEqual([1, false, false])
  expect(files().readProfileConfig()).toEqual({ app_url: 'kept', token: 'qvp_1', server_url: serverUrl })
  expect(statSync(join(files().profileDir, 'config.json')).mode & 0o777).toBe(0o600)

  expect(await accounts.syncToken('session', 'tomas')).toMatchObject({ userChanged: true })
  expect(files().readProfileConfig()['token']).toBe('qvp_2')
  await accounts.clearToken()
  expect(files().readProfileConfig()).toEqual({ app_url: 'kept', server_url: serverUrl })
})

it('remembers that its user has stopped the daemon until somebody signs in anew', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  serverAnswers = () => Response.json({ token: 'qvp_1' })
  const accounts = new AccountSync(manager)
  await accounts.syncToken('session', 'mira')
  manager.setDesiredDaemonRunning(false, true)
  await accounts.syncToken('session', 'mira') // another window opens
  expect(manager.stoppedByUser).toBe(true)
  await accounts.clearToken()
  await accounts.syncToken('session', 'mira')
  expect(manager.stoppedByUser).toBe(false)
})

it.each([
  { what: 'a sign-out', happen: (accounts: AccountSync) => accounts.clearToken() },
  {
    what: 'a change of server',
    async happen(accounts: AccountSync) {
      accounts.overtake()
      manager.targetApiBaseUrl = 'https://other.example.com'
    },
  },
])('writes no token that arrives after $what, and waits for none', async ({ happen }) => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  let answer: ((response: Response) => void) | undefined
  serverAnswers = () => new Promise<Response>((resolve) => (answer = resolve))
  const accounts = new AccountSync(manager)
  const overtaken = accounts.syncToken('old', 'mira')
  await vi.waitFor(() => expect(answer).toBeDefined())
  const { profileDir: oldFolder } = files()
  await happen(accounts)
  const finishOld = answer
  serverAnswers = () => Response.json({ token: 'qvp_new' })
  await accounts.syncToken('new', 'tomas')
  finishOld?.(Response.json({ token: 'qvp_old' }))
  await expect(overtaken).rejects.toThrow('overtaken')
  expect(files().readProfileConfig()['token']).toBe('qvp_new')
  const oldConfig = join(oldFolder, 'config.json')
  expect(existsSync(oldConfig) ? readFileSync(oldConfig, 'utf8') : '').not.toContain('qvp_old')
})

it.each([
  {
    answer: () => new Response('no', { status: 403, statusText: 'Forbidden' }),
    error: 'mint PAT failed: 403 Forbidden no',
  },
  { answer: () => Response.json({ token: 'other' }), error: 'mint PAT: response missing token' },
])('fails with "$error"', async ({ answer, error }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  serverAnswers = answer
  await expect(new AccountSync(manager).syncToken('session', 'mira')).rejects.toThrow(error)
  expect(files().readProfileConfig()).toEqual({})
})
