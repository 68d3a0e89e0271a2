import { execFileSync } from 'node:child_process'

/** The pattern reaches git as it is: no shell takes part. */
export const DESCRIBE_ARGS = ['describe', '--tags', '--match', 'v[0-9]*', '--always', '--dirty']

/** @param {string[]} args @param {string} [cwd] @returns {string} What git answers; empty when it can't. */
export function askGit(args, cwd) {
  try {
    return execFileSync('git', args, { cwd, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim()
  } catch {
    return ''
  }
}

/**
 * Makes a version of git's description of a commit. The "g" keeps a bare commit id one word, so that one of digits alone, with a
 * zero in front, still gives a valid version.
 * @param {string} described @returns {string | undefined}
 */
export function normalizeGitVersion(described) {
  const version = described.trim().replace(/^v/, '')
  if (!version) return undefined
  return /^\d+\.\d+\.\d+/.test(version) ? version : `0.0.0-g${version}`
}

/** The version of the application and of its tool, from the release tags. @param {string} [cwd] */
export const deriveVersion = (cwd) => normalizeGitVersion(askGit(DESCRIBE_ARGS, cwd))
