import { spawn } from 'node:child_process'
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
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
// After QUORVEL_TRY is set: the folders depend on it.
const { failWith, findElectron, MissingTool, setUp } = await import('./setup.mjs')
const { places } = await import('./places.mjs')
const { startDemonstrationServer } = await import('./demonstration-server.mjs')

/** @type {import('node:child_process').ChildProcess[]} */
const children = []

/** @param {string} program @param {string[]} args @param {Record<string, string>} [environment] */
function launch(program, args, environment = {}) {
  const child = spawn(program, args, { cwd: places.root, stdio: 'inherit', env: { ...process.env, ...environment } })
  children.push(child)
  return child
}

/** @param {import('node:child_process').ChildProcess} child */
const ended = (child) => new Promise((resolve) => child.once('exit', (code) => resolve(code ?? 0)))

/** The newest change below a folder. @param {string} folder @returns {number} */
function newestIn(folder) {
  let newest = 0
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    if (entry.name === 'node_modules' || entry.name === 'out') continue
    const path = join(folder, entry.name)
    newest = Math.max(newest, entry.isDirectory() ? newestIn(path) : statSync(path).mtimeMs)
  }
  return newest
}

async function build() {
  const built = join(places.build, 'main/index.js')
  const sources = ['apps/desktop', 'packages'].map((folder) => newestIn(join(places.root, folder)))
  if (existsSync(built) && statSync(built).mtimeMs > Math.max(...sources)) return
  console.log('Building …')
  const code = await ended(
    launch('npm', ['run', '--silent', 'build', '--workspace', 'apps/desktop', '--', '--logLevel', 'warn']),
  )
  if (code !== 0) throw new MissingTool('The build failed; the lines above say why.')
}

/** Starts the demonstration server and waits until it has written its address. */
async function startServer() {
  const { variant, fresh } = options
  const { server, note } = startDemonstrationServer(places.data, { variant, fresh, stdio: 'inherit' })
  children.push(server)
  while (!existsSync(note)) {
    if (server.exitCode !== null)
      throw new MissingTool('The demonstration server did not start; the lines above say why.')
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  /** @type {{ url: string, wsUrl: string, appUrl: string, token: string }} */
  const { url, wsUrl, appUrl, token } = JSON.parse(readFileSync(note, 'utf8'))
  return {
    QUORVEL_DEV_API_URL: url,
    QUORVEL_DEV_WS_URL: wsUrl,
    QUORVEL_DEV_APP_URL: appUrl,
    QUORVEL_DEV_AUTH_TOKEN: token,
  }
}

/** @param {string} server */
const addressOf = (server) => {
  if (!URL.canParse(server) || !/^https?:/.test(server))
    throw new MissingTool(`--server needs a web address, such as https://work.example.com; this is "${server}".`)
  return { QUORVEL_DEV_API_URL: server.replace(/\/+$/, '') }
}

function end() {
  for (const child of children) if (child.exitCode === null) child.kill('SIGTERM')
}
process.once('SIGINT', end)
process.once('SIGTERM', end)

try {
  const electron = findElectron()
  setUp({ browser: !electron })
  await build()
  /** @type {Record<string, string>} */
  const environment = options.server ? addressOf(options.server) : await startServer()
  if (options.screenshot) environment['QUORVEL_SCREENSHOT'] = options.screenshot

  const main = join(places.build, 'main/index.js')
  const profile = `--user-data-dir=${places.profile}`
  const hasDisplay = process.platform !== 'linux' || process.env['DISPLAY'] || process.env['WAYLAND_DISPLAY']
  if (!hasDisplay) console.log('There is no display here: the application runs without showing its windows.')
  const application = electron
    ? launch(electron, [main, profile], environment)
    : launch(process.execPath, [join(places.root, 'standins/desktop-shell/start.mjs'), main, profile], environment)
  process.exitCode = Number(await ended(application))
  end()
} catch (error) {
  end()
  failWith(error)
}
