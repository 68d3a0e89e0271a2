/*
 * Carries out what pages and newly opened windows ask of the daemon. The start and stop functions
 * record on the shared manager whether the daemon should run, and only then queue the slow work in
 * `lifecycleOperations`, so the wish is already visible while the work waits its turn. While an
 * update holds the daemon, requests made by hand return at once without being queued.
 */
import type { DaemonActionResult } from '@quorvel/core/desktop/bridge.ts'
import type { AccountSync } from './account-sync.ts'
import type { DaemonManager } from './daemon-manager.ts'
import { startDaemon, stopDaemon, updateInProgressResult } from './lifecycle.ts'
import { loadPrefs } from './preferences.ts'
import { fetchHealth } from './status.ts'
import { observeDaemonBoundary, type StatusPoll } from './status-poll.ts'
import { ensureRunningDaemonVersionMatches } from './version-match.ts'

/** Finds or installs the command-line tool. Until then the daemon's state is unknown. */
export async function bootstrapCli(manager: DaemonManager, poll: StatusPoll): Promise<void> {
  const { tool, sendStatus } = manager.surroundings
  manager.currentState = 'installing_cli'
  sendStatus({ state: 'installing_cli' })
  const path = await tool.resolveCliBinary()
  // 'stopped' is a provisional value here and isn't sent; the polling that follows takes over from
  // it.
  manager.currentState = path ? 'stopped' : 'cli_not_found'
  if (path) poll.startPolling()
  else sendStatus({ state: 'cli_not_found' })
}

/** Changes to the daemon of another server. An empty address means that the server isn't known. */
export async function setTargetApiUrl(
  manager: DaemonManager,
  accounts: AccountSync,
  poll: StatusPoll,
  value: unknown,
): Promise<void> {
  // A value that isn't a string and one made of blanks both become undefined, and surrounding
  // spaces don't count as a change.
  const address = (typeof value === 'string' && value.trim()) || undefined
  if (address === manager.targetApiBaseUrl) return
  console.log(`[daemon] target API URL set to ${address ?? '(none)'}`)
  // The wish to run is cleared before the address changes, with no await between, so no other
  // callback finds the new address paired with the old wish.
  manager.setDesiredDaemonRunning(false)
  accounts.overtake()
  manager.targetApiBaseUrl = address
  await poll.pollOnce()
}

/** Starts the daemon when a window opens, unless the preferences or an earlier stop by the user forbid it. */
export async function autoStart(manager: DaemonManager): Promise<void> {
  const { tool, userData } = manager.surroundings
  // A function, because the user may quit or press Stop during a wait. It is asked again when the
  // queue admits the operation and after the health check.
  const isOff = () => manager.quitting || manager.autoStartSuppressedAfterQuit || manager.stoppedByUser
  const prefs = loadPrefs(userData)
  if (isOff()) return
  manager.setDesiredDaemonRunning(prefs.autoStart)
  if (!prefs.autoStart) return
  await manager.lifecycleOperations.runForeground(async () => {
    if (isOff() || !(await tool.resolveCliBinary())) return
    const status = await fetchHealth(manager)
    if (isOff()) return
    observeDaemonBoundary(manager, status)
    if (status.state === 'running') await ensureRunningDaemonVersionMatches(manager)
    else await startDaemon(manager)
  })
}

/** Runs a start or restart that the user has requested. */
export function startByHand(
  manager: DaemonManager,
  operation: (manager: DaemonManager) => Promise<DaemonActionResult>,
): Promise<DaemonActionResult> | DaemonActionResult {
  if (manager.isHeldForUpdate) return updateInProgressResult(manager)
  manager.externalDaemonObserved = false
  manager.setDesiredDaemonRunning(true, true)
  return manager.lifecycleOperations.runForeground(() => operation(manager))
}

export function stopByHand(manager: DaemonManager): Promise<DaemonActionResult> | DaemonActionResult {
  if (manager.isHeldForUpdate) {
    // Nothing is stopped now. Clearing the remembered wish is the whole effect of Stop during an
    // update.
    manager.desiredRunningBeforeUpdateStop = false
    return { success: true }
  }
  manager.setDesiredDaemonRunning(false, true)
  return manager.lifecycleOperations.runForeground(() => stopDaemon(manager))
}
