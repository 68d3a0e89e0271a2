import { execFileSync } from 'node:child_process'
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { desktopFolder, readTarget } from './staging.mjs'
import { voiceEngineNotices } from './voice-engine-notices.mjs'

/** Copies the speech engine's native files for one target into `resources/voice-engine`. */

const engine = 'sherpa-onnx'
const supportedTargets = ['darwin-x64', 'darwin-arm64', 'win-x64', 'win-arm64', 'linux-x64', 'linux-arm64']
const nativeFile = /\.(node|dylib|dll|so(\.\d+)*)$/

const { platform, arch, isRequired } = readTarget(process.argv.slice(2))
const target = `${platform === 'win32' ? 'win' : platform}-${arch}`
const distribution = `${engine}-${target}`
const destination = join(desktopFolder, 'resources/voice-engine')

/**
 * Returns the folder of an installed package. Searches `node_modules` in the given folder and all its parents, as Node
 * does.
 * @param {string} name @param {string} from @returns {string | undefined}
 */
function findPackage(name, from) {
  const folder = join(from, 'node_modules', name)
  if (existsSync(join(folder, 'package.json'))) return folder
  return from === dirname(from) ? undefined : findPackage(name, dirname(from))
}
/** @param {string} folder @returns {string} */
const versionOf = (folder) => JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')).version

/** @param {string} version @param {string} temporary @returns {string} */
function fetchDistribution(version, temporary) {
  const archive = execFileSync(
    'npm',
    ['pack', `${distribution}@${version}`, '--silent', '--pack-destination', temporary],
    {
      encoding: 'utf8',
      shell: process.platform === 'win32',
    },
  )
  execFileSync('tar', ['-xzf', join(temporary, archive.trim().split('\n').at(-1) ?? ''), '-C', temporary])
  return join(temporary, 'package')
}

/** @param {string} source @param {string} version */
function stage(source, version) {
  const files = readdirSync(source).filter((name) => nativeFile.test(name))
  if (!files.includes('sherpa-onnx.node')) throw new Error(`${distribution}@${version} has no sherpa-onnx.node`)
  rmSync(destination, { recursive: true, force: true })
  mkdirSync(destination, { recursive: true })
  for (const name of files) copyFileSync(join(source, name), join(destination, name))
  writeFileSync(join(destination, 'THIRD_PARTY_NOTICES.txt'), voiceEngineNotices)
  console.log(`[bundle-voice-engine] ${distribution}@${version} → resources/voice-engine (${files.length} files)`)
}

let temporary = ''
try {
  if (!supportedTargets.includes(target)) throw new Error(`no speech engine for ${target}`)
  const binding = findPackage(`${engine}-node`, desktopFolder)
  if (!binding) throw new Error(`${engine}-node is not installed`)
  const version = versionOf(binding)
  const installed = [desktopFolder, binding]
    .map((from) => findPackage(distribution, from))
    .find((folder) => folder && versionOf(folder) === version)
  if (!installed) temporary = mkdtempSync(join(tmpdir(), 'voice-engine-'))
  stage(installed ?? fetchDistribution(version, temporary), version)
} catch (error) {
  rmSync(destination, { recursive: true, force: true }) // an incomplete engine would be packaged
  const message = `[bundle-voice-engine] ${error instanceof Error ? error.message : String(error)}`
  if (isRequired) {
    console.error(message)
    process.exitCode = 1
  } else console.warn(`${message} — voice input will be unavailable in this build.`)
} finally {
  if (temporary) rmSync(temporary, { recursive: true, force: true })
}
