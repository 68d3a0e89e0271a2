import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { places } from './places.mjs'

const folder = join(places.root, 'node_modules/electron')
/** Exists after a failed download, so that the next starts don't wait for another failure. */
const failureNote = join(places.root, 'node_modules/.cache/quorvel/electron-failed')
const day = 24 * 60 * 60 * 1000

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
  if (!existsSync(name)) return undefined
  const program = join(folder, 'dist', readFileSync(name, 'utf8').trim())
  return existsSync(program) ? program : undefined
}

/**
 * Returns the path of Electron's executable, and downloads it on the first start.
 * @returns {Promise<string | undefined>}
 */
export async function provideElectron(timeLimit = 180_000) {
  const installed = findElectron()
  if (installed) return installed
  const failedAt = statSync(failureNote, { throwIfNoEntry: false })?.mtimeMs ?? 0
  if (Date.now() - failedAt < day) return undefined

  console.log('Downloading Electron …')
  const download = spawn(process.execPath, [join(folder, 'install.js')], { stdio: 'ignore', timeout: timeLimit })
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
