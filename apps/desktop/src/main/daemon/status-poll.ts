/*
 * Asks for the daemon's status every five seconds, passes it to the pages and decides whether an
 * automatic action is due. Each poll first stores the state and who manages the daemon, then
 * consults the recovery policy, which is given those stored values. Recovery and a postponed
 * version restart go to the lifecycle gate without being awaited, so a long one doesn't hold up
 * the next poll. Other code can bring a poll forward through the method that the constructor
 * places on the manager.
 */
import type { DaemonStatus } from '@quorvel/core/desktop/bridge.ts'
import type { DaemonManager } from './daemon-manager.ts'
import { attemptDaemonRecovery } from './recovery.ts'
import type { RecoveryDecision } from './recovery-policy.ts'
import { fetchHealth } from './status.ts'
import { ensureRunningDaemonVersionMatches } from './version-match.ts'

const pollInterval = 5000
const refreshDelay = 400

/** Updates what is known about externally managed daemons. A port that doesn't respond changes nothing. */
export function observeDaemonBoundary(manager: DaemonManager, { state, externallyManaged }: DaemonStatus): void {
  // Any other state keeps the last value, so an external daemon that vanishes is still known as
  // external when the recovery decision is made. A missing field counts as not external.
  if (state === 'running') manager.externalDaemonObserved = externallyManaged === true
}

const recoveryDecision = (manager: DaemonManager, { state }: DaemonStatus): RecoveryDecision =>
  manager.recoveryPolicy.observe({
    desiredRunning: manager.desiredDaemonRunning,
    externalDaemonObserved: manager.externalDaemonObserved,
    lifecycleBusy: manager.lifecycleOperations.inProgress,
    state,
    now: manager.surroundings.now(),
  })

/**
 * Returns a handler for `catch`, because the operations started by a poll aren't awaited and their
 * rejections would otherwise go unhandled.
 */
const logFailure = (what: string) => (error: unknown) => console.error(`[daemon] ${what} failed:`, error)

/** Polls the daemon, sends its status to the pages and starts automatic actions such as the recovery. */
export class StatusPoll {
  readonly #manager: DaemonManager
  #statusPollInProgress = false
  #timer: NodeJS.Timeout | undefined
  #refresh: NodeJS.Timeout | undefined

  constructor(manager: DaemonManager) {
    this.#manager = manager
    manager.scheduleStatusRefresh = () => {
      // A new request replaces the waiting one: requests at 0 and 300 ms lead to a single poll at
      // 700 ms.
      clearTimeout(this.#refresh)
      this.#refresh = setTimeout(() => void this.pollOnce(), refreshDelay)
    }
  }

  startPolling(): void {
    // Without this, a second call would lose the handle of the first interval, which could then no
    // longer be stopped.
    this.stopPolling()
    this.#timer = setInterval(() => void this.pollOnce(), pollInterval)
    void this.pollOnce()
  }
  /**
   * Clears the timers only; a poll already under way runs to its end.
   */
  stopPolling(): void {
    clearInterval(this.#timer)
    clearTimeout(this.#refresh)
  }

  async pollOnce(): Promise<void> {
    const manager = this.#manager
    // The interval and the refresh timer can both fire while a slow answer is pending. The second
    // poll is dropped, not queued.
    if (manager.quitting || this.#statusPollInProgress) return
    this.#statusPollInProgress = true
    try {
      const status = await fetchHealth(manager)
      // Quitting may have begun during the request; after that, no status is sent and no action
      // started.
      if (manager.quitting) return
      manager.currentState = status.state
      observeDaemonBoundary(manager, status)
      const decision = recoveryDecision(manager, status)
      // The paused state goes into a copy for the pages, while `currentState` keeps what was
      // fetched.
      manager.surroundings.sendStatus(decision === 'pause' ? { ...status, state: 'recovery_paused' } : status)

      const { lifecycleOperations: gate } = manager
      const profile = decision === 'confirm' ? manager.ensureActiveProfile() : undefined
      if (profile)
        gate.runBackground(() => attemptDaemonRecovery(manager, profile)).catch(logFailure('background recovery'))
      // Checked at every poll, so a pending restart waits until the daemon is seen running.
      if (manager.pendingVersionRestart && status.state === 'running')
        gate
          .runBackground(() => ensureRunningDaemonVersionMatches(manager))
          .catch(logFailure('deferred version restart'))
    } finally {
      this.#statusPollInProgress = false
    }
  }
}
