import { compareVersions, parseVersion, type Version } from '../lib/version.ts'

export interface CliVersionVerdict {
  state: 'ok' | 'missing' | 'too_old'
  /** The detected version. Empty if none was found. */
  current: string
  min: string
}

/**
 * Matches development builds in the format of `git describe`: the last release, the number of commits since, and the
 * commit id.
 */
const DEV_DESCRIBE_RE = /^v?\d+\.\d+\.\d+(-[\w.]+)*-\d+-g[\da-f]{4,40}(-dirty)?$/i

/** Whether a machine's command-line tool has at least the required version. */
export function checkCliVersion(detected: string | null | undefined, minimum: string): CliVersionVerdict {
  const current = detected?.trim() ?? ''
  const verdict = (state: CliVersionVerdict['state']) => ({ state, current, min: minimum })
  if (DEV_DESCRIBE_RE.test(current)) return verdict('ok')
  const [version, least] = [parseVersion(current), parseVersion(minimum)]
  if (!version) return verdict('missing')
  return verdict(least && compareVersions(version, least) < 0 ? 'too_old' : 'ok')
}

/** Parses a release version. Undefined for development builds and anything else. */
export const parseReleaseVersion = (text: string): Version | undefined =>
  DEV_DESCRIBE_RE.test(text.trim()) ? undefined : parseVersion(text.trim())

/** Compares two release versions. Undefined if either isn't one. */
function compareReleases(one: string, other: string): number | undefined {
  const [a, b] = [parseReleaseVersion(one), parseReleaseVersion(other)]
  return a && b && compareVersions(a, b)
}

export const isNewerRelease = (candidate: string, current: string): boolean =>
  (compareReleases(candidate, current) ?? 0) > 0

/** Whether two texts, such as "v1.2.0" and "1.2.0", are the same release. */
export const sameReleaseVersion = (one: string, other: string): boolean => compareReleases(one, other) === 0
