import type { DaemonManager } from './daemon-manager.ts'
import { type DaemonHealth, fetchProfileHealth, isExternal } from './health.ts'
import { restartDaemon } from './lifecycle.ts'

export type VersionAction = 'not_running' | 'ok' | 'defer' | 'restart'

/** Decides what to do about a daemon that may run another version of the tool. A missing version counts as equal. */
export function decideVersionAction(toolVersion: string | undefined, health: DaemonHealth | undefined): VersionAction {
  if (health?.status !== 'running') return 'not_running'
  if (!toolVersion || !health.cli_version || toolVersion === health.cli_version) return 'ok'
  return (health.active_task_count ?? 0) > 0 ? 'defer' : 'restart'
}

/**
 * Restarts a daemon that runs an earlier version of the tool, once it is idle. Must be called inside the operation
 * gate.
 */
export async function ensureRunningDaemonVersionMatches(
  manager: DaemonManager,
): Promise<'deferred' | 'not_running' | 'ok' | 'restarted'> {
  if (manager.quitting || manager.autoStartSuppressedAfterQuit) return 'deferred'
  const profile = manager.ensureActiveProfile()
  if (!profile) return 'not_running'
  const health = await fetchProfileHealth(manager, profile)
  if (health && isExternal(manager, health)) {
    manager.pendingVersionRestart = false
    return 'ok'
  }
  const toolVersion = await manager.surroundings.tool.getCliBinaryVersion()
  // Checked only now, because any of these may have changed during the requests above.
  const isForbidden = () => manager.quitting || manager.autoStartSuppressedAfterQuit || manager.isHeldForUpdate
  if (isForbidden()) {
    manager.pendingVersionRestart = true
    return 'deferred'
  }
  const action = decideVersionAction(toolVersion, health)
  const mismatch = `[daemon] CLI version mismatch (bundled=${toolVersion} running=${health?.cli_version})`
  if (action === 'defer') {
    if (!manager.pendingVersionRestart)
      console.log(`${mismatch}; deferring restart until ${health?.active_task_count} active task(s) finish`)
    manager.pendingVersionRestart = true
    return 'deferred'
  }
  manager.pendingVersionRestart = false
  if (action !== 'restart') return action
  console.log(`${mismatch} — restarting daemon`)
  await restartDaemon(manager)
  return 'restarted'
}
