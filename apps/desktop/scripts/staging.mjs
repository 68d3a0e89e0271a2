import { existsSync, realpathSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const desktopFolder = fileURLToPath(new URL('..', import.meta.url))
export const repositoryRoot = join(desktopFolder, '../..')

/** @type {Record<string, string>} The tool's own names of systems and processors, as in its releases. */
export const toolSystems = { darwin: 'darwin', linux: 'linux', win32: 'windows' }
/** @type {Record<string, string>} */
export const toolProcessors = { x64: 'amd64', arm64: 'arm64' }

/**
 * Reads the target that both staging commands take. An option without a value counts as empty, so it fails the check of its target.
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
 * Whether this file was started as a command rather than imported. Node gives the module its real path, but the command
 * the path as it was typed, which can lead through a symbolic link.
 * @param {string} moduleUrl
 */
export function isStarted(moduleUrl) {
  const [, script] = process.argv
  return script !== undefined && existsSync(script) && realpathSync(script) === fileURLToPath(moduleUrl)
}
