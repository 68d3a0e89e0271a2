/*
 * Turns a series of polled states into a decision about recovery, without timers or side effects
 * of its own. The caller passes the time, acts on 'confirm', and reports back through the `record`
 * methods, which set the delay and fill the budget that later polls are checked against.
 */
import type { DaemonState } from '@quorvel/core/desktop/bridge.ts'

const stoppedBeforeRecovery = 3
const steadyRunning = 60_000
const attemptBudget = 5
const pidDeferralsBeforeProceeding = 3

/** The delay after each attempt. Further attempts use the last value. */
export const RECOVERY_BACKOFF_MS = [5_000, 15_000, 30_000, 60_000] as const
export const RECOVERY_PID_RECHECK_MS = 10_000
export const RECOVERY_ATTEMPT_WINDOW_MS = 10 * 60_000

export interface RecoveryObservation {
  desiredRunning: boolean
  externalDaemonObserved: boolean
  lifecycleBusy: boolean
  state: DaemonState
  now: number
}
/**
 * 'confirm' means that enough polls agree, not that the daemon is certainly gone. The caller still
 * has to check before it starts one.
 */
export type RecoveryDecision = 'none' | 'pause' | 'confirm'

/** Decides from the polled status when to restart a daemon that has disappeared, and when to give up. */
export class DaemonRecoveryPolicy {
  #consecutiveStopped = 0
  #runningSince: number | undefined
  #failureCount = 0
  #nextAttemptAt = 0
  #pidDeferrals = 0
  #attemptTimestamps: number[] = []
  #paused = false

  get isPaused(): boolean {
    return this.#paused
  }

  observe(observation: RecoveryObservation): RecoveryDecision {
    const { state, now } = observation
    this.pruneAttemptBudget(now)
    if (state === 'running') {
      this.#consecutiveStopped = 0
      this.#runningSince ??= now
      // A daemon that keeps crashing soon after its start never gets here, so its delays go on
      // growing. The attempts in the window aren't forgotten even now.
      if (now - this.#runningSince >= steadyRunning) {
        this.#failureCount = 0
        this.#nextAttemptAt = 0
        this.#pidDeferrals = 0
        this.#paused = false
      }
      return 'none'
    }
    this.#runningSince = undefined
    const { desiredRunning, externalDaemonObserved, lifecycleBusy } = observation
    // Comes before the check for a pause, so a daemon that nobody wants gives 'none' even while
    // paused.
    if (!desiredRunning || externalDaemonObserved || lifecycleBusy || state !== 'stopped') {
      this.#consecutiveStopped = 0
      return 'none'
    }
    // The pause outlasts the attempt window. Only a steady run or `reset` ends it.
    if (this.#paused) return 'pause'
    this.#consecutiveStopped += 1
    if (this.#consecutiveStopped < stoppedBeforeRecovery) return 'none'
    // Cleared before the delay is checked, so a poll that comes too early costs three more stopped
    // polls.
    this.#consecutiveStopped = 0
    if (now < this.#nextAttemptAt) return 'none'
    if (this.#attemptTimestamps.length >= attemptBudget) {
      this.#paused = true
      return 'pause'
    }
    return 'confirm'
  }

  /** Counts every attempt, including those that start the daemon successfully. */
  recordRecoveryAttempt(now: number): void {
    this.pruneAttemptBudget(now)
    this.#attemptTimestamps.push(now)
    // The delays are 5, 15, 30 and 60 seconds; the fifth attempt is past the end of the list and
    // gets 60 again.
    const delay = RECOVERY_BACKOFF_MS[this.#failureCount] ?? RECOVERY_BACKOFF_MS.at(-1) ?? 0
    this.#failureCount += 1
    this.#nextAttemptAt = now + delay
    this.#pidDeferrals = 0
  }

  /** Returns true once a stale process id has blocked enough starts and must be ignored. */
  recordPidDeferral(now: number): boolean {
    this.#pidDeferrals += 1
    this.#nextAttemptAt = now + RECOVERY_PID_RECHECK_MS
    // The first two deferrals return false, the third true.
    if (this.#pidDeferrals < pidDeferralsBeforeProceeding) return false
    this.#pidDeferrals = 0
    return true
  }

  recordPidAbsent(): void {
    this.#pidDeferrals = 0
  }

  reset(): void {
    this.#consecutiveStopped = 0
    this.#runningSince = undefined
    this.#failureCount = 0
    this.#nextAttemptAt = 0
    this.#pidDeferrals = 0
    this.#attemptTimestamps = []
    this.#paused = false
  }

  pruneAttemptBudget(now: number): void {
    this.#attemptTimestamps = this.#attemptTimestamps.filter((at) => at > now - RECOVERY_ATTEMPT_WINDOW_MS)
  }
}
