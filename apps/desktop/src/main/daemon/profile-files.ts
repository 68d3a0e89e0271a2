import { mkdirSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import {
  type DaemonPortRecord,
  HOME_VARIABLE,
  parseDaemonPid,
  parseDaemonPortRecord,
  PROFILE_FILES,
  PROFILES_FOLDER,
} from '@quorvel/core/daemon/profile-rules.ts'
import { recordOf } from '@quorvel/core/lib/is-record.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { replaceFile } from '../replace-file.ts'

export const quorvelFolder = (): string => process.env[HOME_VARIABLE] || join(homedir(), '.quorvel')

const isMissing = (error: unknown) => (error as NodeJS.ErrnoException).code === 'ENOENT'

/** The files of a daemon profile, shared between the command-line tool and this application. */
export class ProfileFiles {
  readonly profileDir: string
  constructor(home: string, profileName: string) {
    this.profileDir = join(home, PROFILES_FOLDER, profileName)
  }

  get profileLogPath(): string {
    return join(this.profileDir, PROFILE_FILES.log)
  }
  #read(name: string): string | undefined {
    try {
      return readFileSync(join(this.profileDir, name), 'utf8')
    } catch {
      return undefined
    }
  }

  readProfileConfig(): Record<string, unknown> {
    try {
      return recordOf(JSON.parse(this.#read(PROFILE_FILES.config) ?? '{}'))
    } catch {
      return {}
    }
  }
  /** The daemon reads its token from this file in plain text, so only the current user may access it. */
  writeConfig(config: Record<string, unknown>): void {
    mkdirSync(this.profileDir, { recursive: true, mode: 0o700 })
    replaceFile(join(this.profileDir, PROFILE_FILES.config), `${JSON.stringify(config, null, 2)}\n`, 0o600)
  }

  readProfileUserId = (): string | undefined => this.#read(PROFILE_FILES.userId)?.trim() || undefined
  writeProfileUserId = (userId: string): void => replaceFile(join(this.profileDir, PROFILE_FILES.userId), userId, 0o600)

  readDaemonPortRecord = (): DaemonPortRecord | undefined => parseDaemonPortRecord(this.#read(PROFILE_FILES.port) ?? '')

  /** Looks up the process whose id the daemon wrote to its profile. `problem` says why the result is unknown. */
  findProcess(): { kind: 'no-file' | 'gone' | 'alive' } | { kind: 'unknown'; problem: string } {
    const path = join(this.profileDir, PROFILE_FILES.pid)
    let text
    try {
      text = readFileSync(path, 'utf8')
    } catch (error) {
      if (isMissing(error)) return { kind: 'no-file' }
      return { kind: 'unknown', problem: `unable to read daemon PID: ${messageOf(error)}` }
    }
    const pid = parseDaemonPid(text)
    if (pid === undefined) return { kind: 'unknown', problem: `${path} is invalid` }
    return { kind: daemonProcessExists(pid) ? 'alive' : 'gone' }
  }
}

export function daemonProcessExists(pid: number): boolean {
  try {
    process.kill(pid, 0) // signal 0 only checks whether the process exists
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM' // the process exists but belongs to another user
  }
}

/**
 * Whether the profile's daemon certainly isn't running. An unreadable file returns false, because a daemon may be
 * running.
 */
export function daemonPidIsConfirmedAbsent(files: ProfileFiles): boolean {
  const found = files.findProcess()
  if (found.kind === 'unknown') console.warn(`[daemon] recovery deferred: ${found.problem}`)
  return found.kind === 'no-file' || found.kind === 'gone'
}
