export interface CliVersionVerdict {
  state: 'ok' | 'missing' | 'too_old'
  /** As it was found. Empty when none was. */
  current: string
  min: string
}

/** Builds between two releases: the last release, the changes since, and the newest of them. */
const DEV_DESCRIBE_RE = /^v?\d+\.\d+\.\d+(-[\w.]+)*-\d+-g[\da-f]{4,40}(-dirty)?$/i
const VERSION_RE = /^v?(\d+)\.(\d+)\.(\d+)(?:-([\da-z.-]+))?(?:\+[\da-z.-]+)?$/i

type Version = { numbers: number[]; preview: string[] }

function parseVersion(text: string): Version | undefined {
  const [whole, major, minor, patch, preview] = VERSION_RE.exec(text) ?? []
  if (whole === undefined) return undefined
  return { numbers: [major, minor, patch].map(Number), preview: preview?.split('.') ?? [] }
}

function comparePreviews(a: string[], b: string[]): number {
  // A release comes after all of its previews.
  if (a.length === 0 || b.length === 0) return b.length - a.length
  for (const [index, part] of a.entries()) {
    const other = b[index]
    if (other === undefined) return 1
    if (part === other) continue
    const [isNumber, isOtherNumber] = [/^\d+$/.test(part), /^\d+$/.test(other)]
    if (isNumber && isOtherNumber) return Number(part) - Number(other)
    if (isNumber !== isOtherNumber) return isNumber ? -1 : 1
    return part < other ? -1 : 1
  }
  return a.length - b.length
}

function compareVersions(a: Version, b: Version): number {
  const differing = a.numbers.findIndex((part, index) => part !== b.numbers[index])
  return differing < 0 ? comparePreviews(a.preview, b.preview) : a.numbers[differing]! - b.numbers[differing]!
}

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
