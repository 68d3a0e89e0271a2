import { execFileSync } from 'node:child_process'
import { chmodSync, copyFileSync, existsSync, mkdirSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { askGit, deriveVersion } from './release-version.mjs'
import { desktopFolder, executableName, readTarget, repositoryRoot, toolProcessors, toolSystems } from './staging.mjs'

/**
 * Copies the command-line tool for one target into `resources/bin`. Builds it first if its sources and compiler are
 * available.
 */

const { platform, arch } = readTarget(process.argv.slice(2))
/** @param {string} message @returns {never} */
const fail = (message) => {
  console.error(`[bundle-cli] ${message}`)
  process.exit(1)
}
const os = Object.hasOwn(toolSystems, platform) ? toolSystems[platform] : undefined
const processor = Object.hasOwn(toolProcessors, arch) ? toolProcessors[arch] : undefined
if (!os) fail(`unsupported target platform: ${platform}. Use darwin, linux, or win32.`)
if (!processor) fail(`unsupported target architecture: ${arch}. Use x64 or arm64.`)

const source = join(repositoryRoot, 'server')
const built = join(source, 'bin', `${os}-${processor}`, executableName(platform))
const destinationFolder = join(desktopFolder, 'resources/bin')
const destination = join(destinationFolder, executableName(platform))

/** @typedef {{ version: string, commit: string, buildCommit: string, date: string }} Stamps */

/** @param {Stamps} stamps */
async function buildPracticeTool(stamps) {
  const { buildTool } = await import('@quorvel/command-line-tool/build.mjs')
  await buildTool(built, stamps)
}

/** @param {Stamps} stamps */
async function compile(stamps) {
  const flags = Object.entries(stamps).map(([name, value]) => `-X main.${name}=${value}`)
  execFileSync('go', ['build', '-ldflags', flags.join(' '), '-o', built, './cmd/quorvel'], {
    cwd: source,
    env: { ...process.env, CGO_ENABLED: '0', GOOS: os, GOARCH: processor },
    stdio: 'inherit',
  })
}

function findToolchain() {
  // The practice tool runs no agents, so it replaces the real one only on request.
  if (process.env['QUORVEL_PRACTICE_TOOL'] === '1') return buildPracticeTool
  if (!existsSync(join(source, 'cmd/quorvel'))) return undefined
  try {
    execFileSync('go', ['version'], { stdio: 'ignore' })
    return compile
  } catch {
    return undefined
  }
}

const build = findToolchain()
if (build) {
  const stamps = {
    version: deriveVersion() ?? 'dev',
    commit: askGit(['rev-parse', '--short', 'HEAD'], repositoryRoot) || 'unknown',
    buildCommit: askGit(['rev-parse', 'HEAD'], repositoryRoot) || 'unknown',
    date: new Date().toISOString().replace(/\.\d+Z$/, 'Z'),
  }
  console.log(`[bundle-cli] building ${built} for ${os}/${processor} (${stamps.version}, ${stamps.commit})`)
  mkdirSync(dirname(built), { recursive: true })
  try {
    await build(stamps)
  } catch (error) {
    fail(`could not build the tool: ${error instanceof Error ? error.message : String(error)}`)
  }
} else console.warn('[bundle-cli] the compiler toolchain or the sources of the tool are missing — not building it.')

rmSync(destinationFolder, { recursive: true, force: true })
if (existsSync(built)) {
  mkdirSync(destinationFolder, { recursive: true })
  copyFileSync(built, destination)
  chmodSync(destination, 0o755)
  if (process.platform === 'darwin') {
    try {
      execFileSync('codesign', ['-s', '-', '--force', destination], { stdio: 'ignore' })
    } catch {
      // The tool works unsigned too, but macOS may ask for permission when it first starts.
    }
  }
  console.log(`[bundle-cli] bundled ${built} → ${destination}`)
} else
  console.warn(
    `[bundle-cli] ${built} not present — Desktop will fall back to auto-installing the latest release at runtime.`,
  )
