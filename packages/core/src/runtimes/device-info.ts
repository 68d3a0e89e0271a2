const SYSTEMS: Record<string, string> = {
  darwin: 'macOS',
  linux: 'Linux',
  windows: 'Windows',
  freebsd: 'FreeBSD',
  openbsd: 'OpenBSD',
  netbsd: 'NetBSD',
}
const ARCHITECTURES: Record<string, string> = { amd64: 'x86_64', arm64: 'arm64', '386': 'x86', arm: 'arm' }
const PLATFORM_RE = new RegExp(`^(${Object.keys(SYSTEMS).join('|')})-(${Object.keys(ARCHITECTURES).join('|')})$`)
const SEPARATOR = ' · '

/** Daemons report "host · darwin-arm64 · claude 2.1.0". This makes the platform readable: "macOS (arm64)". */
export function formatDeviceInfo(deviceInfo: string | null | undefined): string | null {
  const trimmed = deviceInfo?.trim()
  if (!trimmed) return null
  return trimmed
    .split(SEPARATOR)
    .map((part) => {
      const [, system, architecture] = PLATFORM_RE.exec(part.toLowerCase()) ?? []
      return system && architecture ? `${SYSTEMS[system]} (${ARCHITECTURES[architecture]})` : part
    })
    .join(SEPARATOR)
}

const partsOf = (deviceInfo: string | null | undefined) =>
  (formatDeviceInfo(deviceInfo) ?? '')
    .split(SEPARATOR)
    .map((part) => part.trim())
    .filter(Boolean)

const SYSTEM_RE = new RegExp(`^(${Object.values(SYSTEMS).join('|')}|Ubuntu|Debian|Fedora)(\\s|$)`, 'i')
/** Matches "claude 2.1.0", but not an IP address. */
const VERSION_RE = /(^|[\s(@/-])v?\d+\.\d+\.\d+(?!\.?\d)/

const isAgentVersionLike = (part: string) => VERSION_RE.test(part) && !SYSTEM_RE.test(part)

/** Parts about the machine: agent versions and repetitions of `title` are left out. */
const machinePartsOf = (deviceInfo: string | null | undefined, title: string) =>
  partsOf(deviceInfo).filter((part) => part !== title && !isAgentVersionLike(part))

/** The host name in a device description, when it has one. */
export const hostNameIn = (deviceInfo: string | null | undefined): string | undefined =>
  partsOf(deviceInfo).find((part) => !SYSTEM_RE.test(part) && !isAgentVersionLike(part))

/** Short summary, such as "arm64 macOS". */
export function compactDeviceInfo(deviceInfo: string | null | undefined, title: string): string | null {
  const [first] = machinePartsOf(deviceInfo, title)
  if (first === undefined) return null
  const [, system, architecture] = /^(.*\S)\s+\(([^)]*)\)$/.exec(first) ?? []
  return system && architecture ? `${architecture} ${system}` : first
}

/** Secondary line under a machine's title. */
export const describeDevice = (deviceInfo: string | null | undefined, title: string): string | null =>
  machinePartsOf(deviceInfo, title).join(SEPARATOR) || null

/** Splits a device description into the host's name and the rest: system and agent version. */
export function parseDeviceInfo(deviceInfo: string | null | undefined): {
  host: string | undefined
  description: string | undefined
} {
  const host = hostNameIn(deviceInfo)
  const rest = partsOf(deviceInfo).filter((part) => part !== host)
  return { host, description: rest.join(SEPARATOR) || undefined }
}
