/*
 * Starts, stops and restarts the active profile's daemon by running the command line tool, and
 * turns a failed command into a result with an error text. The functions share the manager's
 * mutable fields, which may change during an await, so conditions are checked again before a
 * command runs. A daemon that belongs to another operating system is left alone, and stop and
 * restart then count as success. A restart is a stop followed by a normal start.
 */
import { profileArgs } from '@quorvel/core/daemon/profile-rules.ts'
import type { DaemonActionResult, DaemonState } from '@quorvel/core/desktop/bridge.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import type { ActiveProfile, DaemonManager } from './daemon-manager.ts'
import { daemonStatusAlive, fetchProfileHealth, isExternal } from './health.ts'

export const DAEMON_START_EXEC_TIMEOUT_MS = 30_000
const stopTimeLimit = 15_000
/**
 * A forced stop gets 55 seconds instead of 15 before the command times out.
 */
const forcedStopTimeLimit = 55_000

const failure = (error: string): DaemonActionResult => ({ success: false, error })
const success: DaemonActionResult = { success: true }

export const updateInProgressResult = ({ errorCopy }: DaemonManager): DaemonActionResult =>
  failure(errorCopy.updateInProgress)

/** Whether the recovery may still start the daemon. The user may have changed something since it was scheduled. */
export const recoveryStartAllowed = (
  desiredRunning: boolean,
  externalDaemonObserved: boolean,
  expected: ActiveProfile,
  current: ActiveProfile | undefined,
): boolean => desiredRunning && !externalDaemonObserved && current?.name === expected.name

/**
 * Reads the manager's fields at the moment of the call, so an answer from before an await can be
 * outdated after it.
 */
export const mayRecover = (manager: DaemonManager, profile: ActiveProfile): boolean =>
  recoveryStartAllowed(
    manager.desiredDaemonRunning,
    manager.externalDaemonObserved,
    profile,
    manager.cachedActiveProfile,
  )

/** Returns why the daemon can't be started now, or undefined if it can. Call it again after each `await`. */
function refusalToStart(manager: DaemonManager, recoveryProfile?: ActiveProfile): DaemonActionResult | undefined {
  const { errorCopy } = manager
  if (recoveryProfile && !mayRecover(manager, recoveryProfile)) return failure(errorCopy.recoverySuperseded)
  if (manager.isHeldForUpdate) return updateInProgressResult(manager)
  return manager.quitting ? failure(errorCopy.appQuitting) : undefined
}

function enter(manager: DaemonManager, state: DaemonState): void {
  manager.currentState = state
  manager.surroundings.sendStatus({ state })
}

/** Starts the daemon. Only the recovery passes `recoveryProfile`, the profile whose daemon it restarts. */
export async function startDaemon(
  manager: DaemonManager,
  recoveryProfile?: ActiveProfile,
): Promise<DaemonActionResult> {
  const { surroundings, errorCopy } = manager
  // Leaves out the recovery profile, because that check follows below once the active profile has
  // been determined.
  const refusal = refusalToStart(manager)
  if (refusal) return refusal
  const tool = await surroundings.tool.resolveCliBinary()
  if (!tool) return failure(errorCopy.cliNotInstalled)
  const profile = manager.ensureActiveProfile()
  if (!profile) return failure(errorCopy.waitingServiceAddress)
  if (recoveryProfile && !mayRecover(manager, recoveryProfile)) return failure(errorCopy.recoverySuperseded)

  const health = await fetchProfileHealth(manager, profile)
  // A daemon that is running or starting makes this a success without a second start. The state
  // isn't changed here; a status refresh is scheduled instead.
  if (health && daemonStatusAlive(health.status)) {
    manager.externalDaemonObserved = isExternal(manager, health)
    manager.scheduleStatusRefresh()
    return success
  }
  const env = await surroundings.spawnEnvironment()
  // The last gate before the side effects. Nothing is awaited between here and the run call, so
  // the answer still holds when the command starts.
  const lateRefusal = refusalToStart(manager, recoveryProfile)
  if (lateRefusal) return lateRefusal

  // Recorded only now, so that a recovery refused above doesn't count as an attempt.
  if (recoveryProfile) manager.recoveryPolicy.recordRecoveryAttempt(surroundings.now())
  manager.startingSince = surroundings.now()
  manager.startCommandEnded = false
  manager.authProbeDone = false
  manager.authExpired = false
  enter(manager, 'starting')
  try {
    await surroundings.run(tool, ['daemon', 'start', ...profileArgs(profile.name)], {
      timeLimit: DAEMON_START_EXEC_TIMEOUT_MS,
      env,
    })
  } catch (error) {
    enter(manager, 'stopped')
    return failure(messageOf(error))
  }
  manager.startCommandEnded = true
  manager.scheduleStatusRefresh()
  return success
}

/** Whether the profile's daemon is managed elsewhere, so that this application must not stop or replace it. */
export async function lifecycleBlockedByForeignDaemon(manager: DaemonManager): Promise<boolean> {
  const profile = manager.ensureActiveProfile()
  const health = profile && (await fetchProfileHealth(manager, profile))
  // Without a live answer the flag keeps its earlier value, so a foreign daemon seen before still
  // blocks when it doesn't respond now.
  if (health && daemonStatusAlive(health.status)) manager.externalDaemonObserved = isExternal(manager, health)
  return manager.externalDaemonObserved
}

export async function stopDaemon(
  manager: DaemonManager,
  { signal, force = false }: { signal?: AbortSignal; force?: boolean } = {},
): Promise<DaemonActionResult> {
  const { surroundings } = manager
  if (signal?.aborted || (await lifecycleBlockedByForeignDaemon(manager))) return success
  const tool = await surroundings.tool.resolveCliBinary()
  if (!tool) return failure(manager.errorCopy.cliNotInstalled)
  const profile = manager.ensureActiveProfile()
  // Checked again because the signal may have been aborted during the awaits above. A later abort
  // doesn't reach the command, as the signal isn't passed to run.
  if (!profile || signal?.aborted) return success

  manager.authExpired = false
  manager.startingSince = undefined
  enter(manager, 'stopping')
  try {
    await surroundings.run(tool, ['daemon', 'stop', ...(force ? ['--force'] : []), ...profileArgs(profile.name)], {
      timeLimit: force ? forcedStopTimeLimit : stopTimeLimit,
    })
    return success
  } catch (error) {
    return failure(messageOf(error))
  } finally {
    // If it is still running after all, the next poll corrects this.
    enter(manager, 'stopped')
  }
}

export async function restartDaemon(manager: DaemonManager): Promise<DaemonActionResult> {
  const refusal = refusalToStart(manager)
  if (refusal) return refusal
  // Needed although stopDaemon checks this too: its success would look like a completed stop here
  // and lead on to startDaemon.
  if (await lifecycleBlockedByForeignDaemon(manager)) return success
  const stopped = await stopDaemon(manager)
  return stopped.success ? startDaemon(manager) : stopped
}
