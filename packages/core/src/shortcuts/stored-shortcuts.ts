import { isRecord, recordOf } from '../lib/is-record.ts'
import { isShortcutActionId, type ShortcutActionId } from './shortcut-actions.ts'
import {
  createShortcutChord,
  MODIFIER_NAMES,
  withSecondStep,
  type ShortcutChord,
  type ShortcutModifiers,
} from './shortcut-chord.ts'
import { isShortcutAllowedForAction } from './shortcut-policy.ts'

/** Shortcuts that the person has changed. Null disables an action's shortcut. */
export type ShortcutOverrides = Partial<Record<ShortcutActionId, ShortcutChord | null>>

const legacyModifiers: Record<string, keyof ShortcutModifiers> = {
  Mod: 'primary',
  Ctrl: 'control',
  Meta: 'meta',
  Alt: 'alt',
  Shift: 'shift',
}

/** Parses the format of version 1, such as "Mod+Shift+K". */
export function parseLegacyShortcut(text: string): ShortcutChord | null {
  const parts = text.split('+')
  const key = parts.pop()
  const names = parts.map((part) => (Object.hasOwn(legacyModifiers, part) ? legacyModifiers[part] : undefined))
  if (!key || names.includes(undefined)) return null
  return createShortcutChord(key, Object.fromEntries(names.map((name) => [name, true])))
}

/** Validates a stored chord. Null is valid and stays null. Undefined means that the value is invalid. */
export function sanitizeShortcutChord(value: unknown, isSecondStep = false): ShortcutChord | null | undefined {
  if (value === null) return null
  if (!isRecord(value) || !isRecord(value['modifiers'])) return undefined
  const { key, modifiers } = value
  if (typeof key !== 'string' || key === '') return undefined
  if (!MODIFIER_NAMES.every((name) => typeof modifiers[name] === 'boolean')) return undefined
  const held = Object.fromEntries(MODIFIER_NAMES.map((name) => [name, modifiers[name]]))
  const step = createShortcutChord(key, held)
  if (!('then' in value)) return step
  const then = isSecondStep ? undefined : sanitizeShortcutChord(value['then'], true)
  return then ? withSecondStep(step, then) : undefined
}

/** Validates stored shortcuts. Actions with an invalid one use their default. */
export function sanitizeShortcutOverrides(value: unknown): ShortcutOverrides {
  const overrides: ShortcutOverrides = {}
  for (const [id, stored] of Object.entries(recordOf(value))) {
    const chord = sanitizeShortcutChord(stored)
    if (chord === undefined || !isShortcutActionId(id)) continue
    if (chord === null || isShortcutAllowedForAction(id, chord)) overrides[id] = chord
  }
  return overrides
}

export function migrateShortcutState(persisted: unknown, version: number): { overrides: ShortcutOverrides } {
  const stored = isRecord(persisted) ? persisted['overrides'] : undefined
  if (version >= 2 || !isRecord(stored)) return { overrides: sanitizeShortcutOverrides(stored) }
  const chords = Object.entries(stored).map(([id, text]) => [
    id,
    // An invalid text must not become null, which would disable the shortcut.
    text === null ? null : (typeof text === 'string' && parseLegacyShortcut(text)) || undefined,
  ])
  return { overrides: sanitizeShortcutOverrides(Object.fromEntries(chords)) }
}
