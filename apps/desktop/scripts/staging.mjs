import { existsSync, realpathSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const desktopFolder = fileURLToPath(new URL('..', import.meta.url))
export const repositoryRoot = join(desktopFolder, '../..')

/** @type {Record<string, string>} The names that the tool's releases use for Node's platforms. */
export const toolSystems = { darwin: 'darwin', linux: 'linux', win32: 'windows' }
/** @type {Record<string, string>} */
export const toolProcessors = { x64: 'amd64', arm64: 'arm64' }

/**
 * Parses the arguments of both staging commands. An option without a value becomes an empty string, which the commands
 * reject.
 * @param {string[]} args
 */
export function readTarget(args) {
  /** @param {string} name @param {string} otherwise */
  const option = (name, otherwise) => (args.includes(name) ? (args[args.indexOf(name) + 1] ?? '') : otherwise)
  return {
    platform: option('--target-platform', process.platform),
    arch: option('--target-arch', process.arch),
    isRequired: args.includes('--required'),
  }
}

/** @param {string} platform */
export const executableName = (platform) => (platform === 'win32' ? 'quorvel.exe' : 'quorvel')

/**
 * Whether this file was started as a command rather than imported. Symbolic links are resolved, because `process.argv`
 * has the path as it was typed, but the module's URL has the real one.
 * @param {string} moduleUrl
 */
export function isStarted(moduleUrl) {
  const [, script] = process.argv
  return script !== undefined && existsSync(script) && realpathSync(script) === fileURLToPath(moduleUrl)
}
