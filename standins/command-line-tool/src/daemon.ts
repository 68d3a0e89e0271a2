import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { hostname } from 'node:os'
import { delimiter, isAbsolute, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { healthPortForProfile, PROFILE_FILES } from '@quorvel/core/daemon/profile-rules.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { createLog } from './daemon-log.ts'
import type { Profile } from './profile.ts'
import { stamps } from './stamps.ts'

const heartbeatEvery = 2000
const retryAfter = 4000
/** Only every tenth heartbeat is logged. */
const heartbeatsLogged = 10

/** The server's response to a registration or heartbeat. */
interface News {
  registered?: boolean
  workspaces?: { id: string; name: string }[]
  active_task_count: number
  agents: string[]
  /** Custom runtimes and the commands that start them. */
  profiles: { id: string; command_name: string }[]
  updates: { id: string; target_version: string }[]
}

/** Runs the daemon of a profile until it is told to stop. */
export async function runDaemon(profile: Profile): Promise<void> {
  const log = createLog(profile.path(PROFILE_FILES.log))
  const started = Date.now()
  const { token = '', server_url = '' } = profile.config() as { token?: string; server_url?: string }
  const daemonId = profile.read('daemon-id').trim() || randomUUID()
  profile.write('daemon-id', daemonId)
  let news: News = { workspaces: [], active_task_count: 0, agents: [], profiles: [], updates: [] }
  let isReady = false

  const health = () => {
    const { version = stamps.version, os = process.platform === 'win32' ? 'windows' : process.platform } =
      profile.practice()
    return {
      status: isReady ? 'running' : 'starting',
      profile: profile.name,
      pid: process.pid,
      uptime: formatUptime(Date.now() - started),
      daemon_id: daemonId,
      device_name: hostname(),
      agents: news.agents,
      workspaces: news.workspaces,
      server_url,
      os,
      cli_version: version,
      active_task_count: news.active_task_count,
    }
  }

  const server = createServer((request, response) => void answer(request, response, health))
  const port = await listen(server, healthPortForProfile(profile.name))
  profile.write(PROFILE_FILES.pid, `${process.pid}\n`)
  profile.write(PROFILE_FILES.port, JSON.stringify({ port, pid: process.pid }))
  log('INFO', 'Daemon started', { version: stamps.version, profile: profile.name, port, pid: process.pid })

  const { dieAfter } = profile.practice()
  if (dieAfter !== undefined) setTimeout(() => process.exit(3), dieAfter)

  /**
   * The last reported state of each custom runtime, so that only changes are sent. Programs can be installed while
   * the daemon runs.
   */
  const reported = new Map<string, string>()
  const reportProfiles = () => {
    const changes = news.profiles.flatMap(({ id, command_name: command }) => {
      const problem = isInstalled(command) ? '' : `${command}: command not found`
      if (reported.get(id) === problem) return []
      reported.set(id, problem)
      log(problem ? 'WARN' : 'INFO', problem ? 'Custom runtime failed' : 'Custom runtime found', { command })
      return [[id, problem]]
    })
    return Object.fromEntries(changes) as Record<string, string>
  }

  const say = async (what: string): Promise<News> => {
    const response = await fetch(`${server_url.replace(/\/+$/, '')}/api/daemon/${what}`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({
        daemon_id: daemonId,
        device_name: hostname(),
        cli_version: stamps.version,
        ...(what === 'heartbeat' && { profiles: reportProfiles() }),
      }),
      signal: AbortSignal.timeout(10_000),
    })
    if (!response.ok) throw new Error(`${response.status} ${response.statusText}`)
    return (response.status === 204 ? {} : await response.json()) as News
  }

  async function stop() {
    log('INFO', 'Daemon stopping', { active_runs: news.active_task_count })
    await Promise.race([say('leave').catch(() => {}), wait(1500)])
    if (profile.pid() === process.pid) {
      profile.remove(PROFILE_FILES.pid)
      profile.remove(PROFILE_FILES.port)
    }
    log('INFO', 'Daemon stopped')
    process.exit(0)
  }
  for (const signal of ['SIGTERM', 'SIGINT'] as const) process.once(signal, () => void stop())

  let lastProblem = ''
  let beats = 0
  const seenUpdates = new Set<string>()
  // The daemon ends when its PID file is gone: a test may have deleted the folder, and nobody could stop it then.
  while (profile.pid() === process.pid) {
    try {
      const next = await say(isReady ? 'heartbeat' : 'register')
      if (next.registered === false) {
        isReady = false
        continue
      }
      if (!isReady) log('INFO', 'Machine registered', { workspaces: next.workspaces?.length ?? 0, server: server_url })
      if (next.active_task_count !== news.active_task_count)
        log('INFO', 'Active runs changed', { active_runs: next.active_task_count })
      for (const { id, target_version } of next.updates)
        if (!seenUpdates.has(id)) {
          seenUpdates.add(id)
          log('WARN', 'Update requested, but this practice tool installs nothing', { version: target_version })
        }
      if (beats % heartbeatsLogged === 0) log('DEBUG', 'Heartbeat answered', { runtimes: next.agents.length })
      beats += 1
      // The response to a heartbeat lacks the workspaces, so the known ones are kept.
      news = { ...news, ...next }
      isReady = true
      lastProblem = ''
    } catch (error) {
      const problem = messageOf(error)
      if (problem !== lastProblem)
        log(isReady ? 'WARN' : 'ERROR', isReady ? 'Heartbeat failed' : 'Registration failed', { error: problem })
      lastProblem = problem
    }
    await wait(isReady ? heartbeatEvery : retryAfter)
  }
  process.exit(0)
}

/** Checks whether a program exists, without running it. */
function isInstalled(command: string): boolean {
  if (isAbsolute(command)) return existsSync(command)
  const endings = process.platform === 'win32' ? ['', '.exe', '.cmd'] : ['']
  return (process.env['PATH'] ?? '')
    .split(delimiter)
    .some((folder) => folder && endings.some((ending) => existsSync(join(folder, command + ending))))
}

function formatUptime(elapsed: number): string {
  const seconds = Math.floor(elapsed / 1000)
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60]
  return `${hours ? `${hours}h` : ''}${seconds >= 60 ? `${minutes}m` : ''}${seconds % 60}s`
}

/** Listens on the profile's preferred port, or on any free one if that is in use. */
async function listen(server: Server, preferred: number): Promise<number> {
  const bind = (port: number) =>
    new Promise<void>((resolve, reject) => {
      server.once('error', reject)
      server.listen(port, '127.0.0.1', () => {
        server.off('error', reject)
        resolve()
      })
    })
  await bind(preferred).catch(() => bind(0))
  return (server.address() as AddressInfo).port
}

async function answer(request: IncomingMessage, response: ServerResponse, health: () => object): Promise<void> {
  const send = (status: number, body: object) =>
    response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body))
  // Rejects DNS rebinding: a web page whose domain resolves to this machine sends its own name as Host.
  if (!/^(127\.0\.0\.1|localhost)(:\d+)?$/.test(request.headers.host ?? '')) return void send(403, {})
  if (request.method === 'GET' && request.url === '/health') return void send(200, health())
  if (request.method === 'POST' && request.url === '/environments/focus') {
    // Browsers always send an Origin header with such a request, so this one comes from a web page.
    if (request.headers.origin !== undefined) return void send(403, { reason: 'forbidden' })
    request.resume()
    return void send(404, { reason: 'gone', error: 'This practice daemon has opened no environment.' })
  }
  return void send(404, {})
}
