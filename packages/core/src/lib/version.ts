const VERSION_RE = /^v?(\d+)\.(\d+)\.(\d+)(?:-([\da-z.-]+))?(?:\+[\da-z.-]+)?$/i

export interface Version {
  numbers: number[]
  preview: string[]
}

/** Parses a version such as "1.2.0". Undefined if the text isn't one. */
export function parseVersion(text: string | null | undefined): Version | undefined {
  const [whole, major, minor, patch, preview] = VERSION_RE.exec(text?.trim() ?? '') ?? []
  if (whole === undefined) return undefined
  return { numbers: [major, minor, patch].map(Number), preview: preview?.split('.') ?? [] }
}

function comparePreviews(a: string[], b: string[]): number {
  // A release is newer than its own pre-releases.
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

/** Positive when `a` is newer. */
export function compareVersions(a: Version, b: Version): number {
  const differing = a.numbers.findIndex((part, index) => part !== b.numbers[index])
  return differing < 0 ? comparePreviews(a.preview, b.preview) : a.numbers[differing]! - b.numbers[differing]!
}
