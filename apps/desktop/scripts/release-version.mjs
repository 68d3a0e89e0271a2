import { execFileSync } from 'node:child_process'

/**
 * Arguments that make git describe the current commit by its release tag. The pattern needs no quotes, because no shell
 * is involved.
 */
export const DESCRIBE_ARGS = ['describe', '--tags', '--match', 'v[0-9]*', '--always', '--dirty']

/** @param {string[]} args @param {string} [cwd] @returns {string} Git's output, or an empty string if the command fails. */
export function askGit(args, cwd) {
  try {
    return execFileSync('git', args, { cwd, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim()
  } catch {
    return ''
  }
}

/**
 * Converts the output of `git describe` to a version. Without a release tag, the output is only a commit id. It gets
 * the prefix "g", because an id of digits with a leading zero would make the version invalid.
 * @param {string} described @returns {string | undefined}
 */
export function normalizeGitVersion(described) {
  const version = described.trim().replace(/^v/, '')
  if (!version) return undefined
  return /^\d+\.\d+\.\d+/.test(version) ? version : `0.0.0-g${version}`
}

/** Derives the version of the application and its command-line tool from the release tags. @param {string} [cwd] */
export const deriveVersion = (cwd) => normalizeGitVersion(askGit(DESCRIBE_ARGS, cwd))
