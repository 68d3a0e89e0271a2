import { formatAssignment, isEnvKey, type EnvAssignment } from './env-file.ts'

/** One row of the editor for environment variables. */
export interface EnvEntry extends EnvAssignment {
  id: number
  /** Whether the value is shown in clear. */
  visible: boolean
}

export type EnvMap = Readonly<Record<string, string>>

let lastId = 0

export const envEntry = (fields: Partial<Omit<EnvEntry, 'id'>> = {}): EnvEntry => {
  lastId += 1
  return { id: lastId, key: '', value: '', visible: false, ...fields }
}

/** Creates an empty row for a new variable. Its value is visible while the person types it. */
export const blankEnvEntry = (): EnvEntry => envEntry({ visible: true })

/** Converts rows to variables. Skips rows without a key. */
export const entriesToEnvMap = (entries: readonly EnvAssignment[]): EnvMap =>
  Object.fromEntries(entries.flatMap(({ key, value }) => (key.trim() === '' ? [] : [[key, value]])))

export const envMapToEntries = (map: EnvMap): EnvEntry[] =>
  Object.entries(map).map(([key, value]) => envEntry({ key, value }))

export const hasDuplicateKeys = (entries: readonly EnvAssignment[]): boolean => {
  const keys = entries.map(({ key }) => key.trim()).filter(Boolean)
  return new Set(keys).size < keys.length
}

export type BulkText =
  | { ok: true; text: string }
  | { ok: false; reason: 'duplicate' | 'invalid_key' | 'unsupported_value'; key: string }

/** Formats the rows as a dotenv file that parses back to the same variables. */
export function entriesToBulkText(entries: readonly EnvAssignment[]): BulkText {
  const lines = new Map<string, string>()
  for (const { key, value } of entries) {
    if (key.trim() === '') continue
    if (lines.has(key)) return { ok: false, reason: 'duplicate', key }
    if (!isEnvKey(key)) return { ok: false, reason: 'invalid_key', key }
    const line = formatAssignment({ key, value })
    if (line === undefined) return { ok: false, reason: 'unsupported_value', key }
    lines.set(key, line)
  }
  return { ok: true, text: [...lines.values()].join('\n') }
}
