/**
 * Where a daemon stores its files and on which port it listens. The application and the command-line tool must use
 * identical rules, because each reads files that the other has written.
 */

/** The profile of the command-line tool when none is given. */
export const DEFAULT_PROFILE = 'default'

const FIRST_HEALTH_PORT = 41_000
const HEALTH_PORTS = 8_000

function hashOf(text: string): number {
  let hash = 0x811c9dc5
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193)
  return hash >>> 0
}

/** Normalises a server address, so that slashes and capitals don't matter. */
function normalizeServerUrl(address: string): string {
  if (!URL.canParse(address)) return address.trim()
  const { protocol, host, pathname } = new URL(address)
  return `${protocol}//${host}${pathname.replace(/\/+$/, '')}`
}

export const urlsMatch = (one: string, other: string): boolean => normalizeServerUrl(one) === normalizeServerUrl(other)

/**
 * The name of the profile for a server and home folder. Each server has its own profile, so that a token is never sent
 * to another server. Each home folder has its own too: ports are shared by the whole machine, and another person's
 * daemon could otherwise be mistaken for one's own. The hash covers both.
 */
export function profileNameFor(serverUrl: string, home: string): string {
  const address = normalizeServerUrl(serverUrl)
  const readable = address
    .replace(/^\w+:\/\//, '')
    .toLowerCase()
    .replace(/[^a-z\d.]+/g, '-')
    .replace(/^[-.]+/, '') // The tool would parse a leading "-" as an option. An IPv6 address starts with a bracket.
    .slice(0, 60)
  return `${readable}-${hashOf(`${address}\n${home}`).toString(36)}`
}

/** A profile's name is used as a folder name, so it must not contain a path. */
export const isProfileName = (name: string): boolean => /^[a-z\d][a-z\d.-]{0,80}$/.test(name)

export const profileArgs = (name: string): string[] => ['--profile', name]

/** The port to try if the daemon's port file is missing or outdated. */
export const healthPortForProfile = (name: string): number => FIRST_HEALTH_PORT + (hashOf(name) % HEALTH_PORTS)

/** Relative to `~/.quorvel`, or to the folder in QUORVEL_HOME. */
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
    // The file is incomplete while the daemon is writing it.
  }
  return undefined
}

export function parseDaemonPid(text: string): number | undefined {
  const digits = /^\d+$/.exec(text.trim())?.[0]
  const pid = Number(digits)
  return digits && isWholeNumber(pid, Number.MAX_SAFE_INTEGER) ? pid : undefined
}
