import { compareVersions, parseVersion, type Version } from '../lib/version.ts'

export interface CliVersionVerdict {
  state: 'ok' | 'missing' | 'too_old'
  /** As it was found. Empty when none was. */
  current: string
  min: string
}

/** Builds between two releases: the last release, the changes since, and the newest of them. */
const DEV_DESCRIBE_RE = /^v?\d+\.\d+\.\d+(-[\w.]+)*-\d+-g[\da-f]{4,40}(-dirty)?$/i

/** Whether a machine's command-line tool is new enough for something. */
export function checkCliVersion(detected: string | null | undefined, minimum: string): CliVersionVerdict {
  const current = detected?.trim() ?? ''
  const verdict = (state: CliVersionVerdict['state']) => ({ state, current, min: minimum })
  if (DEV_DESCRIBE_RE.test(current)) return verdict('ok')
  const [version, least] = [parseVersion(current), parseVersion(minimum)]
  if (!version) return verdict('missing')
  return verdict(least && compareVersions(version, least) < 0 ? 'too_old' : 'ok')
}

/** A published version. Undefined for builds between two releases and for anything else. */
export const parseReleaseVersion = (text: string): Version | undefined =>
  DEV_DESCRIBE_RE.test(text.trim()) ? undefined : parseVersion(text.trim())

/** Undefined when either is no published version. */
function compareReleases(one: string, other: string): number | undefined {
  const [a, b] = [parseReleaseVersion(one), parseReleaseVersion(other)]
  return a && b && compareVersions(a, b)
}

export const isNewerRelease = (candidate: string, current: string): boolean =>
  (compareReleases(candidate, current) ?? 0) > 0

/** Whether two spellings, such as "v1.2.0" and "1.2.0", name the same release. */
export const isSameRelease = (one: string, other: string): boolean => compareReleases(one, other) === 0
