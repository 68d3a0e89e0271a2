import type { DaemonState, DaemonStatus } from '@quorvel/core/desktop/bridge.ts'
import { profileNameFor } from '@quorvel/core/daemon/profile-rules.ts'
import type { RunProgram } from '../run-program.ts'
import { type DaemonErrorCopy, getDaemonErrorCopy } from './error-copy.ts'
import { DaemonOperationGate } from './operation-gate.ts'
import { DaemonRecoveryPolicy } from './recovery-policy.ts'
import type { CommandLineTool } from './tool/resolution.ts'

/** The functions of the system and the application that the daemon manager uses, so that tests can replace them. */
export interface DaemonSurroundings {
  platform: NodeJS.Platform
  now: () => number
  /** The folder that the application shares with the command-line tool. */
  quorvelFolder: string
  userData: string
  /** Uses the application's network stack, which applies the system's proxy and certificates. */
  request: (address: string, options?: RequestInit) => Promise<Response>
  run: RunProgram
  tool: CommandLineTool
  /** The environment for the tool's processes. Resolves once the login shell's PATH is known. */
  spawnEnvironment: () => Promise<NodeJS.ProcessEnv>
  currentLanguage: () => string
  /** Sends the status to every main window. */
  sendStatus: (status: DaemonStatus) => void
}

export interface ActiveProfile {
  name: string
}

/** The state of the daemon, one object per process. The other files in this folder hold the operations on it. */
export class DaemonManager {
  readonly surroundings: DaemonSurroundings
  readonly lifecycleOperations = new DaemonOperationGate()
  readonly recoveryPolicy = new DaemonRecoveryPolicy()
  /** Schedules an early status poll, so that pages see a change before the next regular one. */
  scheduleStatusRefresh: () => void = () => {}

  currentState: DaemonState = 'installing_cli'
  /** The time at which the current start of the daemon began. Undefined if it isn't starting. */
  startingSince: number | undefined
  /** The start command has exited, so the daemon must have written its files. */
  startCommandEnded = false
  /** Each start checks only once whether the server accepts the daemon's token. */
  authProbeDone = false
  authExpired = false

  /** Whether the daemon should be running, regardless of its current state. */
  desiredDaemonRunning = false
  /** The user has stopped the daemon, so it must not start by itself when another window opens. */
  stoppedByUser = false
  /**
   * The value of `desiredDaemonRunning` to restore after an update, set while the installation keeps the daemon
   * stopped.
   */
  desiredRunningBeforeUpdateStop: boolean | undefined
  quitting = false
  autoStartSuppressedAfterQuit = false
  /** The last daemon seen running in this profile is not managed by this application. */
  externalDaemonObserved = false
  /** The daemon runs another version of the tool and still has to be restarted. */
  pendingVersionRestart = false

  #targetApiBaseUrl: string | undefined
  #activeProfile: ActiveProfile | undefined

  constructor(surroundings: DaemonSurroundings) {
    this.surroundings = surroundings
  }

  get targetApiBaseUrl(): string | undefined {
    return this.#targetApiBaseUrl
  }
  set targetApiBaseUrl(address: string | undefined) {
    this.#targetApiBaseUrl = address
    // Both described the previous profile.
    this.externalDaemonObserved = false
    this.stoppedByUser = false
    this.invalidateActiveProfile()
  }

  /** The profile of the pages' server, undefined until the server is known. */
  ensureActiveProfile(): ActiveProfile | undefined {
    if (this.#targetApiBaseUrl)
      this.#activeProfile ??= {
        name: profileNameFor(this.#targetApiBaseUrl, this.surroundings.quorvelFolder),
      }
    return this.#activeProfile
  }
  get cachedActiveProfile(): ActiveProfile | undefined {
    return this.#activeProfile
  }
  invalidateActiveProfile(): void {
    this.#activeProfile = undefined
  }

  /** A change by the user also resets the recovery's attempts; an automatic one does not. */
  setDesiredDaemonRunning(isDesired: boolean, isUserAction = false): void {
    this.desiredDaemonRunning = isDesired
    if (!isUserAction) return
    this.stoppedByUser = !isDesired
    this.recoveryPolicy.reset()
  }

  get isHeldForUpdate(): boolean {
    return this.desiredRunningBeforeUpdateStop !== undefined
  }

  get errorCopy(): Readonly<DaemonErrorCopy> {
    return getDaemonErrorCopy(this.surroundings.currentLanguage())
  }
}
