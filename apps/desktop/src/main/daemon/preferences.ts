/*
 * Keeps the daemon preferences in one JSON file in the user data folder. Fields are checked one by
 * one, so a bad field loses only its own value and loading fills the gap from the defaults.
 */
import { mkdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { DaemonPrefs } from '@quorvel/core/desktop/bridge.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { replaceFile } from '../replace-file.ts'

const defaults: Readonly<DaemonPrefs> = { autoStart: true, autoStop: false }

/** Returns the valid fields of a record that was stored or received from a page. */
export function parseDaemonPrefs(value: unknown): Partial<DaemonPrefs> {
  if (!isRecord(value)) return {}
  const { autoStart, autoStop } = value
  // Spreading false adds no key. `{ autoStart: 'no', autoStop: true }` gives `{ autoStop: true }`,
  // whereas a key holding undefined would overwrite the default in `loadPrefs`.
  return { ...(typeof autoStart === 'boolean' && { autoStart }), ...(typeof autoStop === 'boolean' && { autoStop }) }
}

const daemonPrefsPath = (userData: string): string => join(userData, 'daemon-preferences.json')

export function loadPrefs(userData: string): DaemonPrefs {
  try {
    return { ...defaults, ...parseDaemonPrefs(JSON.parse(readFileSync(daemonPrefsPath(userData), 'utf8'))) }
  } catch {
    // A copy, so that a caller changing its result can't alter the defaults.
    return { ...defaults }
  }
}

export function savePrefs(userData: string, prefs: DaemonPrefs): void {
  const path = daemonPrefsPath(userData)
  mkdirSync(dirname(path), { recursive: true })
  replaceFile(path, `${JSON.stringify(prefs, null, 2)}\n`)
}
