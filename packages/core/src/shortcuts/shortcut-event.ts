import type { OperatingSystem } from '../desktop/bridge.ts'
import { keyFromCode, latinKey } from './latin-key.ts'
import { createShortcutChord, shortcutChordEquals, type ShortcutChord } from './shortcut-chord.ts'
import { getShortcutPlatform } from './shortcut-platform.ts'

/** The properties of a key event that are used here. React's events have them too. */
export type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey'> &
  Partial<Pick<KeyboardEvent, 'getModifierState'>>

const MODIFIER_KEYS = new Set(
  'Alt AltGraph CapsLock Control Fn FnLock Hyper Meta NumLock OS ScrollLock Shift Super Symbol SymbolLock'.split(' '),
)
/** Keys that can't be shortcuts: dead keys, and those that can't be identified. */
const NON_ACTIONABLE_KEYS = new Set(['', 'Dead', 'Process', 'Compose', 'Unidentified'])

const KEY_LABELS: Record<string, string> = {
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  ' ': 'Space',
  '\u00a0': 'Space', // Option and space on macOS
  '+': 'Plus',
  '-': 'Minus',
  '=': 'Equals',
  _: 'Underscore',
}

export const isShortcutModifierKey = (key: string): boolean => MODIFIER_KEYS.has(key)

/** On macOS, Option changes the typed character: ⌥G results in ©. This detects a composed character or a dead key. */
const isComposedOptionKey = (key: string): boolean => key === 'Dead' || (key.length === 1 && !/^[\w\s]$/.test(key))

export function eventKey(event: KeyPress, platform: OperatingSystem, physicalKey: boolean): string | null {
  const { key } = event
  // Password managers send key events without a key when they fill in a form.
  if (typeof key !== 'string' || MODIFIER_KEYS.has(key)) return null
  if (physicalKey && platform === 'macos' && event.altKey && isComposedOptionKey(key)) {
    const physical = keyFromCode(event.code)
    if (physical) return physical
  }
  if (NON_ACTIONABLE_KEYS.has(key)) return null
  const name = KEY_LABELS[key] ?? (physicalKey ? latinKey(event) : key)
  return /^[a-z]$/.test(name) ? name.toUpperCase() : name
}

/**
 * Converts a key event to a chord. With `physicalKey`, a character that Option has composed and a letter that isn't
 * Latin are replaced by the key's own letter, as needed for recording a shortcut.
 */
export function chordFromEvent(event: KeyPress, platform: OperatingSystem, physicalKey: boolean): ShortcutChord | null {
  const isMac = platform === 'macos'
  // AltGr is used to type characters, but is reported as Ctrl and Alt.
  if (!isMac && event.getModifierState?.('AltGraph')) return null
  const key = eventKey(event, platform, physicalKey)
  if (key === null) return null
  return createShortcutChord(key, {
    primary: isMac ? event.metaKey : event.ctrlKey,
    control: isMac && event.ctrlKey,
    meta: !isMac && event.metaKey,
    alt: event.altKey,
    shift: event.shiftKey,
  })
}

export const shortcutFromEvent = (event: KeyPress, platform = getShortcutPlatform()): ShortcutChord | null =>
  chordFromEvent(event, platform, true)

/**
 * Modifiers must match exactly, except for Shift in shortcuts with a sign: on a German keyboard, for example, / is typed
 * with Shift. For sequences, the caller must match each step.
 */
export function shortcutMatchesEvent(
  chord: ShortcutChord | null,
  event: KeyPress,
  platform = getShortcutPlatform(),
): boolean {
  if (!chord || chord.then) return false
  const isSign = /^[^\p{L}\p{N}\s]$/u.test(event.key)
  return [true, false].some((physicalKey) => {
    const pressed = chordFromEvent(event, platform, physicalKey)
    if (!pressed) return false
    const withoutShift = { ...pressed, modifiers: { ...pressed.modifiers, shift: false } }
    return shortcutChordEquals(chord, pressed) || (isSign && shortcutChordEquals(chord, withoutShift))
  })
}
