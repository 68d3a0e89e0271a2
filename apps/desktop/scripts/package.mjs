import { spawnSync } from 'node:child_process'
import { chmodSync, existsSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { delimiter, join } from 'node:path'
import {
  builderArgsForTarget,
  nameOf,
  parsePackageArgs,
  PLATFORM_CONFIG,
  resolveBuildMatrix,
  resolveDesktopBrand,
  signatureArgs,
  stripLeadingSeparator,
} from './package-targets.mjs'
import { deriveVersion } from './release-version.mjs'
import { desktopFolder, executableName, isStarted, repositoryRoot } from './staging.mjs'

export { DESCRIBE_ARGS, deriveVersion, normalizeGitVersion } from './release-version.mjs'
export {
  builderArgsForTarget,
  parsePackageArgs,
  resolveBuildMatrix,
  resolveDesktopBrand,
  stripLeadingSeparator,
} from './package-targets.mjs'

/** The packager has its own package.json, because developing and testing the application doesn't need it. */
const packagerFolder = join(desktopFolder, 'packager')

/**
 * Adds the project's `node_modules/.bin` folders to the start of PATH. Windows may spell the variable "Path".
 * @param {NodeJS.ProcessEnv} environment @param {string} folder The folder of the desktop application.
 * @returns {NodeJS.ProcessEnv}
 */
export function envWithLocalBins(environment, folder) {
  const name = Object.keys(environment).find((key) => key.toUpperCase() === 'PATH') ?? 'PATH'
  const own = [folder, join(folder, '../..')].map((place) => join(place, 'node_modules/.bin'))
  const entries = (environment[name] ?? '').split(delimiter).filter(Boolean)
  return { ...environment, [name]: [...new Set([...own, ...entries])].join(delimiter) }
}

/** Stops the packaging with this exit status. The message is printed. */
class PackagingFailure extends Error {
  /** @param {string} message @param {number} status */
  constructor(message, status = 1) {
    super(message)
    this.status = status
  }
}

/**
 * @param {string} what @param {string} program @param {string[]} args
 * @param {{ shell?: boolean, env: NodeJS.ProcessEnv, cwd?: string }} options
 */
function run(what, program, args, { shell = false, env, cwd = desktopFolder }) {
  const { status, error } = spawnSync(program, args, { cwd, env, shell, stdio: 'inherit' })
  if (error) throw new PackagingFailure(`[package] ${what} could not be started: ${error.message}`)
  if (status !== 0) throw new PackagingFailure(`[package] ${what} failed`, status ?? 1)
}

/**
 * Installs the packager from its own lock file, unless that version is already installed.
 * @param {NodeJS.ProcessEnv} env
 */
export function installPackager(env) {
  const lock = readFileSync(join(packagerFolder, 'package-lock.json'), 'utf8')
  const mark = join(packagerFolder, 'node_modules/.installed-lock')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === lock) return
  console.log('[package] installing the packager')
  run('npm', 'npm', ['ci', '--ignore-scripts', '--loglevel=error'], {
    cwd: packagerFolder,
    env,
    shell: process.platform === 'win32',
  })
  writeFileSync(mark, lock)
}

/** Returns the path of the 7-Zip program that the packager uses. npm installs it without the permission to execute. */
function providePacker() {
  const { path7za } = createRequire(join(packagerFolder, 'package.json'))('7zip-bin')
  if (process.platform !== 'win32') chmodSync(path7za, 0o755)
  return path7za
}

/** @param {string} path */
const isFilled = (path) => {
  const found = statSync(path, { throwIfNoEntry: false })
  return found?.isFile() === true && found.size > 0
}

/** @param {string[]} args */
async function main(args) {
  const parsed = parsePackageArgs(stripLeadingSeparator(args))
  const targets = resolveBuildMatrix(parsed, process.platform, process.arch)
  console.log(`[package] build matrix → ${targets.map(nameOf).join(', ')}`)
  const output = join(desktopFolder, 'dist')
  rmSync(output, { recursive: true, force: true })
  console.log(`[package] cleaned output dir → ${output}`)

  // The URL for updates is compiled into the application, so a host is required even for builds that aren't released.
  const env = envWithLocalBins({ VITE_HOSTED_SERVER: 'quorvel.example', ...process.env }, desktopFolder)
  run('the bundler', 'electron-vite', ['build'], { env, shell: true })
  installPackager(env)

  warnOfUnpinnedModels()
  const version = deriveVersion(desktopFolder)
  if (version) console.log(`[package] Desktop version → ${version} (from git describe)`)
  else console.warn('[package] could not derive version from git; falling back to package.json')
  const disableMacNotarize = !process.env['APPLE_TEAM_ID']
  if (disableMacNotarize)
    console.warn(
      '[package] APPLE_TEAM_ID not set — skipping notarization (local dev build). Set APPLE_ID + APPLE_APP_SPECIFIC_PASSWORD + APPLE_TEAM_ID for a release build.',
    )

  for (const target of targets) {
    const name = nameOf(target)
    const { nodePlatform } = PLATFORM_CONFIG[target.platform]
    const place = ['--target-platform', nodePlatform, '--target-arch', target.arch]
    console.log(`[package] bundling CLI → ${name}`)
    run('the tool staging', process.execPath, [join(desktopFolder, 'scripts/bundle-cli.mjs'), ...place], { env })
    const tool = join(desktopFolder, 'resources/bin', executableName(nodePlatform))
    if (!isFilled(tool))
      throw new PackagingFailure(
        `[package] Packaging ${name} requires a bundled CLI at ${tool}. Install the tool's compiler toolchain, or put a prebuilt tool for this target where the lines above name it.`,
      )
    await warnOfPracticeTool(tool)
    console.log(`[package] bundling voice engine → ${name}`)
    const engine = [join(desktopFolder, 'scripts/bundle-voice-engine.mjs'), ...place, '--required']
    run('the speech-engine staging', process.execPath, engine, { env })

    const settings = builderArgsForTarget(target, parsed, version, {
      brand: resolveDesktopBrand(process.env),
      disableMacNotarize,
      hostPlatform: process.platform,
      useScopedOutputDir: targets.length > 1,
    })
    if (target.platform === 'mac' && target.arch === 'arm64' && process.platform !== 'darwin')
      console.warn(`[package] ${name} can't be signed here. Sign it on a Mac, or Apple Silicon won't start it.`)
    const packager = join(packagerFolder, 'node_modules/electron-builder/cli.js')
    run('the packager', process.execPath, [packager, ...settings, ...signatureArgs(target, process.platform)], {
      env: { ELECTRON_BUILDER_7ZIP_PATH: providePacker(), ...env },
    })
  }
}

function warnOfUnpinnedModels() {
  const pins = readFileSync(join(desktopFolder, 'src/main/voice/speech-model-pins.json'), 'utf8')
  if (Object.keys(JSON.parse(pins)).length === 0)
    console.warn(
      '[package] No speech model is pinned, so the application will not offer dictation. Run npm run pin-speech-models.',
    )
}

/** @param {string} tool */
async function warnOfPracticeTool(tool) {
  if (!existsSync(join(repositoryRoot, 'standins'))) return
  const { isPracticeTool } = await import('@quorvel/command-line-tool/build.mjs')
  if (isPracticeTool(tool))
    console.warn(
      '[package] The bundled CLI is the practice tool, whose daemon runs no agents. Release nothing with it.',
    )
}

if (isStarted(import.meta.url)) {
  try {
    await main(process.argv.slice(2))
  } catch (error) {
    console.error(error instanceof Error ? error.message : error)
    process.exitCode = error instanceof PackagingFailure ? error.status : 1
  }
}
