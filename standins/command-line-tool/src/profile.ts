import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import {
  HOME_VARIABLE,
  healthPortForProfile,
  parseDaemonPid,
  parseDaemonPortRecord,
  PROFILE_FILES,
  PROFILES_FOLDER,
} from '@quorvel/core/daemon/profile-rules.ts'

/** Settings with which tests make the daemon misbehave. */
export interface Practice {
  failStart?: string
  dieAfter?: number
  refuseStop?: boolean
  version?: string
  os?: string
}

export interface Health {
  status: string
  profile: string
  pid: number
  port: number
  [field: string]: unknown
}

const home = () => process.env[HOME_VARIABLE] || join(homedir(), '.quorvel')

/** The files of one profile. */
export class Profile {
  readonly name: string
  readonly folder: string
  constructor(name: string) {
    this.name = name
    this.folder = join(home(), PROFILES_FOLDER, name)
  }

  path = (file: string): string => join(this.folder, file)
  read(file: string): string {
    try {
      return readFileSync(this.path(file), 'utf8')
    } catch {
      return ''
    }
  }
  write(file: string, text: string): void {
    mkdirSync(this.folder, { recursive: true, mode: 0o700 })
    const draft = `${this.path(file)}.new`
    writeFileSync(draft, text, { mode: 0o600 })
    renameSync(draft, this.path(file))
  }
  remove = (file: string): void => rmSync(this.path(file), { force: true })

  #json(file: string): Record<string, unknown> {
    try {
      return JSON.parse(this.read(file) || '{}') as Record<string, unknown>
    } catch {
      return {}
    }
  }
  config = (): Record<string, unknown> => this.#json(PROFILE_FILES.config)
  configure = (change: Record<string, unknown>): void =>
    this.write(PROFILE_FILES.config, `${JSON.stringify({ ...this.config(), ...change }, null, 2)}\n`)
  practice = (): Practice => this.#json('practice.json')

  pid = (): number | undefined => parseDaemonPid(this.read(PROFILE_FILES.pid))

  /** The daemon's health, or undefined if it doesn't respond. */
  async health(): Promise<Health | undefined> {
    const recorded = parseDaemonPortRecord(this.read(PROFILE_FILES.port))?.port
    for (const port of new Set([recorded, healthPortForProfile(this.name)])) {
      if (!port) continue
      try {
        const response = await fetch(`http://127.0.0.1:${port}/health`, { signal: AbortSignal.timeout(2000) })
        const health = (await response.json()) as Omit<Health, 'port'>
        if (health.profile === this.name) return { ...health, port } as Health
      } catch {
        // No daemon is running, or another program uses the port.
      }
    }
    return undefined
  }
}
