/**
 * Where a daemon keeps its files and how it is reached. The application and the command-line tool must agree on every line here:
 * each reads what the other wrote.
 */

/** The profile of whoever runs the tool by hand and names none. */
export const DEFAULT_PROFILE = 'default'

const FIRST_HEALTH_PORT = 41_000
const HEALTH_PORTS = 8_000

function hashOf(text: string): number {
  let hash = 0x811c9dc5
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193)
  return hash >>> 0
}

/** One spelling for each server, whatever slashes or capitals its address was typed with. */
export function normalizeServerUrl(address: string): string {
  if (!URL.canParse(address)) return address.trim()
  const { protocol, host, pathname } = new URL(address)
  return `${protocol}//${host}${pathname.replace(/\/+$/, '')}`
}

export const urlsMatch = (one: string, other: string): boolean => normalizeServerUrl(one) === normalizeServerUrl(other)

/**
 * One profile for each server, so a token is never sent to another one, and for each home folder: a profile's port is the same on
 * the whole machine, where another person's daemon would otherwise pass for one's own. Both are in the hash.
 */
export function profileNameFor(serverUrl: string, home: string): string {
  const address = normalizeServerUrl(serverUrl)
  const readable = address
    .replace(/^\w+:\/\//, '')
    .toLowerCase()
    .replace(/[^a-z\d.]+/g, '-')
    .replace(/^[-.]+/, '') // the tool would take "-" for an option; an IPv6 address begins with a bracket
    .slice(0, 60)
  return `${readable}-${hashOf(`${address}\n${home}`).toString(36)}`
}

/** A profile's name becomes a folder's name, so it can't lead out of the profiles' folder. */
export const isProfileName = (name: string): boolean => /^[a-z\d][a-z\d.-]{0,80}$/.test(name)

export const profileArgs = (name: string): string[] => ['--profile', name]

/** The port to ask when no port record leads to the daemon. */
export const healthPortForProfile = (name: string): number => FIRST_HEALTH_PORT + (hashOf(name) % HEALTH_PORTS)

/** Below `~/.quorvel`, or below the folder that QUORVEL_HOME names. */
export const PROFILES_FOLDER = 'profiles'
export const HOME_VARIABLE = 'QUORVEL_HOME'

export const PROFILE_FILES = {
  config: 'config.json',
  userId: 'user-id',
  pid: 'daemon.pid',
  port: 'daemon-port.json',
  log: 'daemon.log',
} as const

export interface DaemonPortRecord {
  port: number
  pid: number
}

const isWholeNumber = (value: unknown, most: number): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 1 && (value as number) <= most

export function parseDaemonPortRecord(text: string): DaemonPortRecord | undefined {
  try {
    const { port, pid } = (JSON.parse(text) ?? {}) as Partial<DaemonPortRecord>
    if (isWholeNumber(port, 65_535) && isWholeNumber(pid, Number.MAX_SAFE_INTEGER)) return { port, pid }
  } catch {
    // The daemon may be writing it.
  }
  return undefined
}

export function parseDaemonPid(text: string): number | undefined {
  const digits = /^\d+$/.exec(text.trim())?.[0]
  const pid = Number(digits)
  return digits && isWholeNumber(pid, Number.MAX_SAFE_INTEGER) ? pid : undefined
}
