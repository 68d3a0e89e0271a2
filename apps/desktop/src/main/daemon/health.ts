import { type DaemonPortRecord, healthPortForProfile } from '@quorvel/core/daemon/profile-rules.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import type { ActiveProfile, DaemonManager } from './daemon-manager.ts'
import { ProfileFiles } from './profile-files.ts'

/**
 * The response of a daemon's health endpoint. Every field is optional, because another program may be listening on the
 * port.
 */
export interface DaemonHealth {
  status?: string
  profile?: string
  pid?: number
  uptime?: string
  daemon_id?: string
  device_name?: string
  agents?: string[]
  workspaces?: unknown
  server_url?: string
  os?: string
  cli_version?: string
  active_task_count?: number
}

export const HEALTH_PROBE_TIMEOUT_MS = 3000

/** A starting daemon counts as alive, so that no second one is started. */
export const daemonStatusAlive = (status: string | undefined): boolean => status === 'running' || status === 'starting'

const systemNames: Partial<Record<NodeJS.Platform, string>> = { win32: 'windows' }
export const normalizeHostOS = (platform: NodeJS.Platform): string => systemNames[platform] ?? platform

/**
 * Whether the daemon on this machine's port belongs to another operating system, for example inside a Linux layer
 * of Windows. Its process can't be seen or stopped from here.
 */
export const isDaemonExternallyManaged = (daemonOS: string | undefined, hostOS: string): boolean =>
  Boolean(daemonOS) && daemonOS !== hostOS

export async function fetchHealthAtPort(
  port: number,
  timeLimit = HEALTH_PROBE_TIMEOUT_MS,
): Promise<DaemonHealth | undefined> {
  try {
    const response = await fetch(`http://127.0.0.1:${port}/health`, { signal: AbortSignal.timeout(timeLimit) })
    const health: unknown = response.ok ? await response.json() : undefined
    return isRecord(health) ? health : undefined
  } catch {
    return undefined
  }
}

/**
 * Asks the port that the daemon wrote to its profile, then the default port. A daemon of another profile is ignored.
 */
export async function probeProfileHealth<Health extends DaemonHealth>(
  profileName: string,
  probe: (port: number) => Promise<Health | undefined>,
  readRecord: () => DaemonPortRecord | undefined,
): Promise<Health | undefined> {
  const record = readRecord()
  const recorded = record && (await probe(record.port))
  const isOwn = recorded?.profile === profileName && recorded.pid === record?.pid
  if (recorded && isOwn && daemonStatusAlive(recorded.status)) return recorded
  const fixed = await probe(healthPortForProfile(profileName))
  return fixed?.profile !== undefined && fixed.profile !== profileName ? undefined : fixed
}

export const filesOf = ({ surroundings }: DaemonManager, { name }: ActiveProfile): ProfileFiles =>
  new ProfileFiles(surroundings.quorvelFolder, name)

export const fetchProfileHealth = (
  manager: DaemonManager,
  profile: ActiveProfile,
  timeLimit?: number,
): Promise<DaemonHealth | undefined> =>
  probeProfileHealth(
    profile.name,
    (port) => fetchHealthAtPort(port, timeLimit),
    () => filesOf(manager, profile).readDaemonPortRecord(),
  )

export const isExternal = ({ surroundings }: DaemonManager, health: DaemonHealth): boolean =>
  isDaemonExternallyManaged(health.os, normalizeHostOS(surroundings.platform))
