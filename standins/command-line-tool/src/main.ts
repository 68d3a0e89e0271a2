/*
 * Parses the command line, picks a command by its first two words and runs it for one profile.
 * Starting the daemon launches this same program again as a detached process; later commands reach
 * it through its health endpoint, signals and log file. Settings pass through the profile, so they
 * must be stored before a start. Expected failures are thrown as a Refusal and end as a plain
 * message, others are printed with their stack, and both give exit code 1.
 */
import { spawn } from 'node:child_process'
import { closeSync, openSync, readSync, statSync } from 'node:fs'
import { createInterface } from 'node:readline/promises'
import { isSea } from 'node:sea'
import { setTimeout as wait } from 'node:timers/promises'
import { parseArgs } from 'node:util'
import { DEFAULT_PROFILE, isProfileName, PROFILE_FILES } from '@quorvel/core/daemon/profile-rules.ts'
import { runDaemon } from './daemon.ts'
import { Profile } from './profile.ts'
import { stamps } from './stamps.ts'

/** Ends the command with a one-line message instead of a stack trace. */
class Refusal extends Error {}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    profile: { type: 'string', default: DEFAULT_PROFILE },
    output: { type: 'string' },
    force: { type: 'boolean', default: false },
    follow: { type: 'boolean', short: 'f', default: false },
    token: { type: 'string' },
    'server-url': { type: 'string' },
    'app-url': { type: 'string' },
  },
})

/**
 * Signal 0 delivers nothing and only tests whether the process exists. EPERM means that it exists
 * but may not be signalled, so it counts as alive.
 */
const isAlive = (pid: number): boolean => {
  try {
    process.kill(pid, 0)
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

/** This tool only accepts servers on this machine, because its runtimes never really run anything. */
const isOnThisMachine = (address: unknown) =>
  URL.canParse(String(address)) && ['127.0.0.1', 'localhost'].includes(new URL(String(address)).hostname)

/**
 * Refuses before anything is spawned, because the child's output is discarded and the user would
 * not see its complaints here.
 */
async function start(profile: Profile) {
  const { failStart } = profile.practice()
  if (failStart) throw new Refusal(failStart)
  const running = await profile.health()
  if (running) throw new Refusal(`The daemon of profile "${profile.name}" is already running (PID ${running.pid}).`)
  const { token, server_url } = profile.config()
  if (!server_url) throw new Refusal('No server is set. Run: quorvel config set server_url URL')
  if (!isOnThisMachine(server_url))
    throw new Refusal('This practice tool works with a practice server on this machine only.')
  if (!token) throw new Refusal('Nobody is signed in. Run: quorvel login --token TOKEN')

  const [, script = ''] = process.argv
  // The program for Windows contains the script.
  const child = spawn(process.execPath, [...(isSea() ? [] : [script]), 'daemon', 'run', '--profile', profile.name], {
    detached: true,
    stdio: 'ignore',
  })
  // Without this, the running child would keep the command from ending.
  child.unref()
  // 300 tries with pauses of 50 ms give the daemon at least 15 s; an exit code ends the wait
  // early. The status in the answer isn't checked, so registration with the server may still be
  // pending.
  for (let tries = 0; tries < 300 && child.exitCode === null; tries += 1) {
    const health = await profile.health()
    if (health) {
      console.log(`Daemon started (PID ${health.pid}).`)
      return
    }
    await wait(50)
  }
  throw new Refusal(`The daemon did not start. Its log: ${profile.path(PROFILE_FILES.log)}`)
}

async function stop(profile: Profile) {
  if (profile.practice().refuseStop) throw new Refusal('The daemon refuses to stop.')
  // The health endpoint confirms the process id. The PID file may be outdated and name an unrelated process.
  const pid = (await profile.health())?.pid
  if (!pid) {
    console.log('The daemon is not running.')
    return
  }
  process.kill(pid, 'SIGTERM')
  // On SIGTERM the daemon may spend up to 1.5 s on taking leave of the server, so both limits
  // leave room for that.
  const patience = options.force ? 5000 : 12_000
  for (let waited = 0; waited < patience && isAlive(pid); waited += 50) await wait(50)
  // SIGKILL can't be handled, so a daemon ended this way leaves its PID and port files behind.
  if (isAlive(pid) && options.force) process.kill(pid, 'SIGKILL')
  else if (isAlive(pid)) throw new Refusal(`The daemon (PID ${pid}) does not end. Try: quorvel daemon stop --force`)
  console.log('Daemon stopped.')
}

/** Prints the existing log and then new lines as they arrive. */
async function logs(profile: Profile) {
  const path = profile.path(PROFILE_FILES.log)
  let position = 0
  do {
    // A log that doesn't exist yet counts as empty, so following can begin before the first entry.
    const size = statSync(path, { throwIfNoEntry: false })?.size ?? 0
    // A shorter file was emptied or replaced. With position 500 and size 120, reading restarts at
    // 0 and prints the 120 bytes.
    if (size < position) position = 0
    if (size > position) {
      const file = openSync(path, 'r')
      const part = Buffer.alloc(size - position)
      position += readSync(file, part, 0, part.length, position)
      closeSync(file)
      process.stdout.write(part)
    }
    if (options.follow) await wait(300)
  } while (options.follow)
}

async function setUpSelfHost(profile: Profile) {
  const { 'server-url': server_url, 'app-url': app_url } = options
  if (!server_url || !URL.canParse(server_url)) throw new Refusal('Name the server: --server-url URL')
  const ask = createInterface({ input: process.stdin, output: process.stdout })
  const token = options.token ?? (await ask.question('Access token (from your settings, API tokens): ')).trim()
  ask.close()
  if (!token) throw new Refusal('A token is needed.')
  // Comes before the start, which reads the server and token from the profile, as does the daemon
  // in its own process.
  profile.configure({ server_url, ...(app_url && { app_url }), token })
  await start(profile)
}

function configure(profile: Profile) {
  // The first two positionals are "config" and "set". An empty value is accepted; only a missing
  // one is refused.
  const [, , key, value] = positionals
  if (!key || value === undefined) throw new Refusal('Usage: quorvel config set KEY VALUE')
  profile.configure({ [key]: value })
}

function logIn(profile: Profile) {
  if (!options.token) throw new Refusal('Usage: quorvel login --token TOKEN')
  profile.configure({ token: options.token })
  console.log('Signed in. Restart the daemon if it is running.')
}

async function showStatus(profile: Profile) {
  const health = await profile.health()
  // A stopped daemon also yields an object, so readers of the JSON can rely on a status.
  if (options.output === 'json') console.log(JSON.stringify(health ?? { status: 'stopped' }))
  else console.log(health ? `${health.status}, PID ${health.pid}` : 'stopped')
}

const probeRuntimes = () =>
  console.log(JSON.stringify({ probe_result: 'success', runtime_count: 1, provider_summary: { practice: 1 } }))

const commands: Record<string, (profile: Profile) => unknown> = {
  version: () => console.log(options.output === 'json' ? JSON.stringify(stamps) : `quorvel ${stamps.version}`),
  'daemon start': start,
  'daemon stop': stop,
  'daemon run': runDaemon,
  'daemon status': showStatus,
  'daemon logs': logs,
  'daemon probe-runtimes': probeRuntimes,
  'setup self-host': setUpSelfHost,
  'config set': configure,
  login: logIn,
}

async function run() {
  // "config set KEY VALUE" looks up "config set", and "login" alone looks up "login". "login now"
  // finds nothing and gets the list of commands.
  const command = commands[positionals.slice(0, 2).join(' ')]
  if (!command) throw new Refusal(`Commands:\n${Object.keys(commands).join('\n')}`)
  if (!isProfileName(options.profile)) throw new Refusal(`"${options.profile}" can't be the name of a profile.`)
  await command(new Profile(options.profile))
}
run().catch((error: unknown) => {
  console.error(error instanceof Refusal ? error.message : error)
  process.exitCode = 1
})
