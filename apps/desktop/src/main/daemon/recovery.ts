/*
 * Brings back a managed daemon that has stopped answering. The order of the checks is kept apart
 * from their effects: one function walks through a set of callbacks and returns an outcome, the
 * other builds those callbacks from the manager and logs the result. Control passes from
 * permission to a longer health probe, then to the process id and finally to the start, and each
 * of the first three can end the attempt before anything is launched. What an attempt learns stays
 * in the manager and its recovery policy, where later attempts find it.
 */
import type { DaemonActionResult } from '@quorvel/core/desktop/bridge.ts'
import type { ActiveProfile, DaemonManager } from './daemon-manager.ts'
import { daemonStatusAlive, fetchProfileHealth, filesOf, isExternal } from './health.ts'
import { mayRecover, startDaemon, stopDaemon } from './lifecycle.ts'
import { daemonPidIsConfirmedAbsent } from './profile-files.ts'

/** Longer than the regular probe's limit, so that a busy daemon isn't taken for a missing one and started twice. */
export const RECOVERY_HEALTH_PROBE_TIMEOUT_MS = 8000

/**
 * The sequence reaches the outside only through these callbacks, so it can run with substitutes
 * for the daemon, the clock and the process table.
 */
export interface RecoveryAttempt {
  startAllowed: () => boolean
  confirmAlive: () => Promise<boolean>
  pidConfirmedAbsent: () => boolean
  /** Returns true once a stale process id has blocked enough starts and must be ignored. */
  recordPidDeferral: () => boolean
  recordPidAbsent: () => void
  onPidFallback: () => void
  start: () => Promise<DaemonActionResult>
  desiredRunning: () => boolean
  stop: () => Promise<unknown>
}

export type RecoveryOutcome =
  | { kind: 'superseded' | 'alive' | 'pid_deferred' | 'cancelled' | 'started' }
  | { kind: 'start_failed'; error: string | undefined }

/**
 * Makes one attempt to restart a missing daemon. The user may act during each wait, so permission is checked again
 * after it.
 */
export async function runDaemonRecoveryAttempt(attempt: RecoveryAttempt): Promise<RecoveryOutcome> {
  if (!attempt.startAllowed()) return { kind: 'superseded' }
  if (await attempt.confirmAlive()) return { kind: 'alive' }
  if (!attempt.startAllowed()) return { kind: 'superseded' }
  if (attempt.pidConfirmedAbsent()) attempt.recordPidAbsent()
  else {
    // False means that the process may still exist and too few starts have been blocked so far.
    // The attempt then ends without a start, and the count is left for a later attempt to
    // continue.
    if (!attempt.recordPidDeferral()) return { kind: 'pid_deferred' }
    attempt.onPidFallback()
  }
  if (!attempt.startAllowed()) return { kind: 'superseded' }
  const { success, error } = await attempt.start()
  // A start under way isn't interrupted, so a wish to stop that arrives meanwhile takes effect
  // here. A daemon that did start is stopped again, and a failed start counts as cancelled, not as
  // an error.
  if (!attempt.desiredRunning()) {
    if (success) await attempt.stop()
    return { kind: 'cancelled' }
  }
  return success ? { kind: 'started' } : { kind: 'start_failed', error }
}

export async function attemptDaemonRecovery(manager: DaemonManager, profile: ActiveProfile): Promise<void> {
  const { recoveryPolicy, surroundings } = manager
  const outcome = await runDaemonRecoveryAttempt({
    startAllowed: () => mayRecover(manager, profile),
    async confirmAlive() {
      const health = await fetchProfileHealth(manager, profile, RECOVERY_HEALTH_PROBE_TIMEOUT_MS)
      if (!health || !daemonStatusAlive(health.status)) return false
      // Must be set before the policy is called, because the observation below passes this value
      // on.
      manager.externalDaemonObserved = isExternal(manager, health)
      // The attempt itself runs as a lifecycle operation, hence the fixed `lifecycleBusy`. Of the
      // statuses that count as alive, those other than "running" are reported as "starting".
      recoveryPolicy.observe({
        desiredRunning: manager.desiredDaemonRunning,
        externalDaemonObserved: manager.externalDaemonObserved,
        lifecycleBusy: true,
        state: health.status === 'running' ? 'running' : 'starting',
        now: surroundings.now(),
      })
      // The pages may still show the daemon as missing, and this brings the next poll forward.
      manager.scheduleStatusRefresh()
      return true
    },
    pidConfirmedAbsent: () => daemonPidIsConfirmedAbsent(filesOf(manager, profile)),
    recordPidDeferral: () => recoveryPolicy.recordPidDeferral(surroundings.now()),
    recordPidAbsent: () => recoveryPolicy.recordPidAbsent(),
    onPidFallback: () => console.warn('[daemon] daemon PID stayed unverifiable; proceeding through CLI safety checks'),
    start() {
      console.log('[daemon] managed daemon disappeared; attempting recovery')
      return startDaemon(manager, profile)
    },
    desiredRunning: () => manager.desiredDaemonRunning,
    stop: () => stopDaemon(manager),
  })
  if (outcome.kind === 'alive') console.log('[daemon] recovery cancelled: longer health probe succeeded')
  if (outcome.kind === 'pid_deferred')
    console.log('[daemon] recovery deferred: daemon PID is still alive or could not be verified')
  if (outcome.kind === 'start_failed') console.error(`[daemon] recovery failed: ${outcome.error || 'unknown error'}`)
}
