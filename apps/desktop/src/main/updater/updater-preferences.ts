/*
 * Reads and writes the preference file of the updater. Reading never fails because of the file: a
 * missing, unreadable or invalid one gives the defaults.
 */
import { mkdirSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { UpdaterPreferences } from '@quorvel/core/desktop/bridge.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { replaceFile } from '../replace-file.ts'

/**
 * Frozen because it is shared; the parser returns a copy.
 */
export const DEFAULT_UPDATER_PREFERENCES: Readonly<UpdaterPreferences> = Object.freeze({ automaticUpdates: true })

export const updaterPreferencesPath = (userData: string): string => join(userData, 'updater-preferences.json')

/** Returns the defaults for a missing or invalid file. */
export function parseUpdaterPreferences(text: string): UpdaterPreferences {
  try {
    const value: unknown = JSON.parse(text)
    const automaticUpdates = isRecord(value) ? value['automaticUpdates'] : undefined
    // Only a real boolean counts. The text "no" falls through to the defaults.
    if (typeof automaticUpdates === 'boolean') return { automaticUpdates }
  } catch {
    // Invalid JSON: use the defaults.
  }
  return { ...DEFAULT_UPDATER_PREFERENCES }
}

/**
 * A failed read becomes an empty text, which is invalid JSON and so gives the defaults.
 */
export const loadUpdaterPreferences = async (path: string): Promise<UpdaterPreferences> =>
  parseUpdaterPreferences(await readFile(path, 'utf8').catch(() => ''))

/**
 * Synchronous, so an error reaches the caller before it changes its own state.
 */
export function saveUpdaterPreferences(path: string, { automaticUpdates }: UpdaterPreferences): void {
  mkdirSync(dirname(path), { recursive: true })
  replaceFile(path, JSON.stringify({ automaticUpdates }, null, 2))
}
