import type { DaemonState, DaemonStatus } from '@quorvel/core/desktop/bridge.ts'
import { profileNameFor } from '@quorvel/core/daemon/profile-rules.ts'
import type { RunProgram } from '../run-program.ts'
import { type DaemonErrorCopy, getDaemonErrorCopy } from './error-copy.ts'
import { DaemonOperationGate } from './operation-gate.ts'
import { DaemonRecoveryPolicy } from './recovery-policy.ts'
import type { CommandLineTool } from './tool/resolution.ts'

/** What the daemon manager needs of the system and the application. */
export interface DaemonSurroundings {
  platform: NodeJS.Platform
  now: () => number
  /** The folder that this application shares with the command-line tool. */
  quorvelFolder: string
  userData: string
  /** The application's own network service, which knows its proxy and certificates. */
  request: (address: string, options?: RequestInit) => Promise<Response>
  run: RunProgram
  tool: CommandLineTool
  /** For the processes of the tool. Waits until the search path of the login shell is known. */
  spawnEnvironment: () => Promise<NodeJS.ProcessEnv>
  currentLanguage: () => string
  /** Tells every main window. */
  sendStatus: (status: DaemonStatus) => void
}

export interface ActiveProfile {
  name: string
}

/** Everything the manager knows, one object for the process. The files of this folder hold the operations on it. */
export class DaemonManager {
  readonly surroundings: DaemonSurroundings
  readonly lifecycleOperations = new DaemonOperationGate()
  readonly recoveryPolicy = new DaemonRecoveryPolicy()
  /** Arranges one poll soon, so that pages see a change before the next regular one. */
  scheduleStatusRefresh: () => void = () => {}

  currentState: DaemonState = 'installing_cli'
  /** When the current start began. */
  startingSince: number | undefined
  /** The start command has ended, so the daemon must have written its files by now. */
  startCommandEnded = false
  /** Each start has one look at whether the server takes its token. */
  authProbeDone = false
  authExpired = false

  /** Whether the daemon is meant to run, whatever it does at the moment. */
  desiredDaemonRunning = false
  /** Set while the installation of an update holds the daemon: what to go back to. */
  desiredRunningBeforeUpdateStop: boolean | undefined
  quitting = false
  autoStartSuppressedAfterQuit = false
  /** The last live daemon of the profile was not this application's to control. */
  externalDaemonObserved = false
  /** The daemon runs another version of the tool, and could not be restarted yet. */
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
    this.externalDaemonObserved = false // it was another profile's
    this.invalidateActiveProfile()
  }

  /** The profile of the server that the pages talk to; none while that is not known. */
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

  /** What a person asks for starts the recovery afresh; automatic changes do not. */
  setDesiredDaemonRunning(isDesired: boolean, isUserAction = false): void {
    this.desiredDaemonRunning = isDesired
    if (isUserAction) this.recoveryPolicy.reset()
  }

  get errorCopy(): Readonly<DaemonErrorCopy> {
    return getDaemonErrorCopy(this.surroundings.currentLanguage())
  }
}
