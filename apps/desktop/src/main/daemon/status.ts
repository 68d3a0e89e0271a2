import { urlsMatch } from '@quorvel/core/daemon/profile-rules.ts'
import type { DaemonStatus } from '@quorvel/core/desktop/bridge.ts'
import type { ActiveProfile, DaemonManager } from './daemon-manager.ts'
import { daemonStatusAlive, type DaemonHealth, fetchProfileHealth, filesOf, isExternal } from './health.ts'

/** How long a start may take before the server is asked whether it still accepts the daemon's token. */
export const AUTH_PROBE_GRACE_MS = 6000
const authProbeTimeLimit = 4000

type TokenVerdict = 'auth_expired' | 'accepted' | 'missing' | 'unreachable' | 'unknown'

/** Distinguishes a start that hangs because of an invalid token from one that is only slow. */
export async function probeTokenValidity(manager: DaemonManager, profile: ActiveProfile): Promise<TokenVerdict> {
  const { targetApiBaseUrl } = manager
  if (!targetApiBaseUrl) return 'unknown'
  const { token } = filesOf(manager, profile).readProfileConfig()
  if (typeof token !== 'string' || !token) return 'missing'
  try {
    const { ok, status } = await manager.surroundings.request(`${targetApiBaseUrl.replace(/\/+$/, '')}/api/me`, {
      headers: { Authorization: `Bearer ${token}` },
      signal: AbortSignal.timeout(authProbeTimeLimit),
    })
    if (status === 401) return 'auth_expired'
    return ok ? 'accepted' : 'unknown'
  } catch {
    return 'unreachable'
  }
}

/** Returns the daemon's current status. All callers use this function; it never rejects. */
export async function fetchHealth(manager: DaemonManager): Promise<DaemonStatus> {
  if (manager.currentState === 'installing_cli' || manager.currentState === 'cli_not_found')
    return { state: manager.currentState }
  const profile = manager.ensureActiveProfile()
  if (!profile) return { state: 'stopped' }
  const health = await fetchProfileHealth(manager, profile)
  if (health?.status !== 'running') return statusWhileNotReady(manager, profile, health)

  manager.authExpired = false
  manager.startingSince = undefined
  // The start has succeeded. If the daemon dies before the next poll, it must not count as still starting.
  if (manager.currentState === 'starting') manager.currentState = 'running'
  const { targetApiBaseUrl } = manager
  if (targetApiBaseUrl && health.server_url && !urlsMatch(targetApiBaseUrl, health.server_url)) {
    manager.invalidateActiveProfile()
    return { state: 'stopped' }
  }
  return {
    state: 'running',
    profile: profile.name,
    pid: health.pid,
    uptime: health.uptime,
    daemonId: health.daemon_id,
    deviceName: health.device_name,
    agents: Array.isArray(health.agents) ? health.agents : [],
    workspaceCount: Array.isArray(health.workspaces) ? health.workspaces.length : 0,
    serverUrl: health.server_url,
    externallyManaged: isExternal(manager, health),
  }
}

async function statusWhileNotReady(
  manager: DaemonManager,
  profile: ActiveProfile,
  health: DaemonHealth | undefined,
): Promise<DaemonStatus> {
  const { startingSince, surroundings } = manager
  const isSilentFor = startingSince === undefined ? 0 : surroundings.now() - startingSince
  if (
    manager.currentState === 'starting' &&
    !manager.authExpired &&
    !manager.authProbeDone &&
    isSilentFor >= AUTH_PROBE_GRACE_MS
  ) {
    manager.authProbeDone = true
    const verdict = await probeTokenValidity(manager, profile)
    // Another start may have begun during the request to the server.
    if (verdict === 'auth_expired' && manager.startingSince === startingSince) manager.authExpired = true
  }
  const withProfile = (state: DaemonStatus['state']) => ({ state, profile: profile.name })
  if (manager.authExpired) return withProfile('auth_expired')
  if (health?.status === 'starting') return withProfile('starting')
  if (manager.currentState === 'starting' && !hasDiedWhileStarting(manager, profile, health))
    return withProfile('starting')
  return withProfile(manager.recoveryPolicy.isPaused ? 'recovery_paused' : 'stopped')
}

/**
 * Detects a daemon that died before its first response. It would otherwise stay "starting" forever, without a
 * button or recovery.
 */
const hasDiedWhileStarting = (
  manager: DaemonManager,
  profile: ActiveProfile,
  health: DaemonHealth | undefined,
): boolean =>
  manager.startCommandEnded &&
  manager.authProbeDone &&
  !daemonStatusAlive(health?.status) &&
  filesOf(manager, profile).findProcess().kind === 'gone'
