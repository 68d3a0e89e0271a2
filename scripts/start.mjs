import { spawn } from 'node:child_process'
import { existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { parseArgs } from 'node:util'

const { values: options } = parseArgs({
  options: {
    server: { type: 'string' },
    fresh: { type: 'boolean', default: false },
    variant: { type: 'string', default: 'demo' },
    screenshot: { type: 'string' },
    try: { type: 'string' },
    help: { type: 'boolean', short: 'h', default: false },
  },
})

if (options.help) {
  console.log(`npm start                             the application with a demonstration workspace; its data stays
npm start -- --fresh                  begins the demonstration anew
npm start -- --server https://…       talks to your own server instead
npm start -- --screenshot FILE.png    saves what the first window shows, and ends
npm start -- --try NAME               a second run beside others, with folders of its own`)
  process.exit(0)
}

if (options.try) process.env['QUORVEL_TRY'] = options.try
// Imported after QUORVEL_TRY is set, because the folders depend on it.
const { failWith, findBrowser, MissingTool, setUp } = await import('./setup.mjs')
const { explainAbort, provideElectron, reasonAgainstElectron } = await import('./electron.mjs')
const { places } = await import('./places.mjs')
const { startDemonstrationServer } = await import('./demonstration-server.mjs')
const { stageTools, stopDaemons } = await import('./practice-daemons.mjs')

/** @type {import('node:child_process').ChildProcess[]} */
const children = []

/**
 * @param {string} program @param {string[]} args @param {Record<string, string>} [environment]
 * @param {{ cwd?: string, stderr?: 'inherit' | 'pipe' }} [options]
 */
function launch(program, args, environment = {}, { cwd = places.root, stderr = 'inherit' } = {}) {
  const env = { ...process.env, ...environment }
  delete env['ELECTRON_RUN_AS_NODE'] // set by the terminals of some editors, and would make Electron run as plain Node
  const child = spawn(program, args, { cwd, stdio: ['inherit', 'inherit', stderr], env })
  children.push(child)
  return child
}

let isStopped = false

/**
 * Resolves with the exit code. If the process was killed by a signal, that is a failure unless this script has sent it.
 * @param {import('node:child_process').ChildProcess} child
 * @returns {Promise<number>}
 */
const ended = (child) =>
  new Promise((resolve) => {
    child.once('exit', (code) => resolve(isStopped ? 0 : (code ?? 1)))
    child.once('error', () => resolve(1))
  })

/** Generated files don't count as sources, because they must not cause another build. */
const made = new Set(
  ['dist', 'resources/bin', 'resources/voice-engine'].map((name) => join(places.root, 'apps/desktop', name)),
)

/** Returns the time of the latest change in a folder. @param {string} folder @returns {number} */
function newestIn(folder) {
  let newest = 0
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    if (entry.name === 'node_modules' || entry.name === 'out' || made.has(path)) continue
    newest = Math.max(newest, entry.isDirectory() ? newestIn(path) : statSync(path).mtimeMs)
  }
  return newest
}

async function build() {
  const built = join(places.build, 'main/index.js')
  const sources = ['apps/desktop', 'packages'].map((folder) => newestIn(join(places.root, folder)))
  if (existsSync(built) && statSync(built).mtimeMs > Math.max(...sources)) return
  console.log('Building …')
  // Runs the script directly, because Windows can start npm only through a shell.
  const program = join(places.root, 'node_modules/electron-vite/bin/electron-vite.js')
  const folder = join(places.root, 'apps/desktop')
  // The release list is on the demonstration server by default. Release builds set the real URL.
  const releases = { VITE_TOOL_RELEASES: process.env['VITE_TOOL_RELEASES'] ?? '/practice/tool-release' }
  const code = await ended(
    launch(process.execPath, [program, 'build', '--logLevel', 'warn'], releases, { cwd: folder }),
  )
  if (code !== 0) throw new MissingTool('The build failed; the lines above say why.')
}

/** Starts the demonstration server and waits for its address. */
async function startServer() {
  if (process.platform === 'win32' && process.arch === 'arm64')
    throw new MissingTool(
      'The database of the demonstration server has no version for Node.js on ARM. Install Node.js for x64, which Windows runs too, or use your own server: npm start -- --server https://…',
    )
  const { variant, fresh } = options
  const { server, note } = await startDemonstrationServer(places.data, { variant, fresh, stdio: 'inherit' })
  children.push(server)
  while (!existsSync(note)) {
    if (server.exitCode !== null)
      throw new MissingTool('The demonstration server did not start; the lines above say why.')
    await wait(20)
  }
  /** @type {{ url: string, wsUrl: string, appUrl: string, token: string }} */
  const { url, wsUrl, appUrl, token } = JSON.parse(readFileSync(note, 'utf8'))
  return {
    QUORVEL_DEV_API_URL: url,
    QUORVEL_DEV_WS_URL: wsUrl,
    QUORVEL_DEV_APP_URL: appUrl,
    QUORVEL_DEV_AUTH_TOKEN: token,
    QUORVEL_SPEECH_HUB: `${url}/speech-hub`,
  }
}

/** @param {string} server */
const addressOf = (server) => {
  if (!URL.canParse(server) || !/^https?:/.test(server))
    throw new MissingTool(`--server needs a web address, such as https://work.example.com; this is "${server}".`)
  return { QUORVEL_DEV_API_URL: server.replace(/\/+$/, '') }
}

/** @param {Record<string, string>} environment @param {string | undefined} electron */
async function runApplication(environment, electron) {
  const main = [join(places.build, 'main/index.js'), `--user-data-dir=${places.profile}`]
  if (electron) {
    const started = Date.now()
    const child = launch(electron, main, environment, { stderr: 'pipe' })
    let output = ''
    child.stderr?.on('data', (text) => {
      process.stderr.write(text)
      if (Date.now() - started < 5000) output += text
    })
    const code = await ended(child)
    if (code === 0 || Date.now() - started > 5000) return code
    await wait(100) // its last lines may still be on their way
    console.log(explainAbort(electron, output))
    if (!findBrowser()) return code
    console.log('For now, the windows open in Chromium.')
  }
  setUp({ browser: true })
  return ended(launch(process.execPath, [join(places.root, 'standins/desktop-shell/start.mjs'), ...main], environment))
}

function end() {
  isStopped = true
  for (const child of children) if (child.exitCode === null) child.kill('SIGTERM')
}
process.once('SIGINT', end)
process.once('SIGTERM', end)

try {
  setUp({ browser: false })
  const { platform, env } = process
  const reason = reasonAgainstElectron(options, { platform, userId: process.getuid?.(), environment: env })
  const [electron] = await Promise.all([reason ? undefined : provideElectron(findBrowser() !== undefined), build()])
  if (!electron) console.log(`The windows open in Chromium: ${reason ?? 'Electron could not be downloaded'}.`)

  /** @type {Record<string, string>} */
  const environment = options.server ? addressOf(options.server) : await startServer()
  environment['QUORVEL_HOME'] = places.daemons
  if (options.screenshot) environment['QUORVEL_SCREENSHOT'] = options.screenshot
  if (options.fresh) rmSync(places.daemons, { recursive: true, force: true }) // their tokens were in the old data
  await stageTools(newestIn)
  process.exitCode = await runApplication(environment, electron)
  await stopDaemons(places.daemons)
  end()
} catch (error) {
  end()
  failWith(error)
}
