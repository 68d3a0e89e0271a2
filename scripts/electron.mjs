import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { places } from './places.mjs'

const folder = join(places.root, 'node_modules/electron')
/** Exists after a failed download, so that the starts of the next hour don't wait for another failure. */
const failureNote = join(places.root, 'node_modules/.cache/quorvel/electron-failed')
const hour = 60 * 60 * 1000

/**
 * Returns why Electron can't be used, if so. The application then runs in Chromium.
 * @param {{ screenshot?: string | undefined }} options
 * @param {{ platform: NodeJS.Platform, userId: number | undefined, environment: NodeJS.ProcessEnv }} system
 */
export function reasonAgainstElectron({ screenshot }, { platform, userId, environment }) {
  if (screenshot !== undefined) return 'a screenshot is taken'
  if (platform !== 'linux') return undefined
  if (!environment['DISPLAY'] && !environment['WAYLAND_DISPLAY']) return 'there is no display'
  return userId === 0 ? 'Electron refuses to run as root' : undefined
}

function findElectron() {
  const name = join(folder, 'path.txt')
  // Electron's own variable for a copy in another folder.
  const chosen = process.env['ELECTRON_OVERRIDE_DIST_PATH']
  if (!chosen && !existsSync(name)) return undefined
  const program = join(
    chosen ?? join(folder, 'dist'),
    existsSync(name) ? readFileSync(name, 'utf8').trim() : 'electron',
  )
  return existsSync(program) ? program : undefined
}

/** Electron's installer uses a proxy only on request, and doesn't know the one of npm's configuration. */
function proxySettings() {
  const names = ['HTTPS_PROXY', 'https_proxy', 'npm_config_https_proxy', 'HTTP_PROXY', 'http_proxy', 'npm_config_proxy']
  const proxy = names.map((name) => process.env[name]).find(Boolean)
  return proxy ? { ELECTRON_GET_USE_PROXY: '1', HTTPS_PROXY: proxy } : {}
}

/**
 * Returns the path of Electron's executable, and downloads it on the first start.
 * @param {boolean} hasBrowser Whether the application can open without Electron. If not, every start tries again.
 * @returns {Promise<string | undefined>}
 */
export async function provideElectron(hasBrowser) {
  const installed = findElectron()
  if (installed) return installed
  const failedAt = statSync(failureNote, { throwIfNoEntry: false })?.mtimeMs ?? 0
  if (hasBrowser && Date.now() - failedAt < hour) return undefined

  console.log('Downloading Electron …')
  const download = spawn(process.execPath, [join(places.root, 'scripts/install-electron.mjs')], {
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { ...process.env, ...proxySettings() },
  })
  await new Promise((resolve) => download.once('exit', resolve).once('error', resolve))
  const program = findElectron()
  if (program) {
    rmSync(failureNote, { force: true })
  } else {
    mkdirSync(dirname(failureNote), { recursive: true })
    writeFileSync(failureNote, '')
  }
  return program
}

/**
 * Explains in plain words why Electron has ended at once, if that is known.
 * @param {string} program Electron's executable. @param {string} output What it has printed.
 */
export function explainAbort(program, output) {
  if (!/sandbox/i.test(output)) return 'Electron ended at once; the lines above say why.'
  const helper = join(dirname(program), 'chrome-sandbox')
  return `Electron ended at once, because this system refuses its sandbox (as Ubuntu does since 24.04).
To allow it, run these two commands, and then npm start again:

  sudo chown root:root '${helper}'
  sudo chmod 4755 '${helper}'
`
}
