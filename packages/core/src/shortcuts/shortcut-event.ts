import type { OperatingSystem } from '../desktop/bridge.ts'
import { createShortcutChord, shortcutChordEquals, type ShortcutChord } from './shortcut-chord.ts'
import { getShortcutPlatform } from './shortcut-platform.ts'

/** What is read of a key press; React's events have it too. */
export type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey'> &
  Partial<Pick<KeyboardEvent, 'getModifierState'>>

const MODIFIER_KEYS = new Set(
  'Alt AltGraph CapsLock Control Fn FnLock Hyper Meta NumLock OS ScrollLock Shift Super Symbol SymbolLock'.split(' '),
)
/** A key that only begins a letter, or that no press can be told from. */
const NON_ACTIONABLE_KEYS = new Set(['', 'Dead', 'Process', 'Compose', 'Unidentified'])

const KEY_LABELS: Record<string, string> = {
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  ' ': 'Space',
  '\u00a0': 'Space', // Option and the space bar on macOS
  '+': 'Plus',
  '-': 'Minus',
  '=': 'Equals',
  _: 'Underscore',
}

const codeKeys: Record<string, string> = {
  Space: 'Space',
  Minus: 'Minus',
  Equal: 'Equals',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Backquote: '`',
  Comma: ',',
  Period: '.',
  Slash: '/',
}

export const isShortcutModifierKey = (key: string): boolean => MODIFIER_KEYS.has(key)

/** The name of a physical key, as an American keyboard has it. */
const keyFromCode = (code: string): string | null => /^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? codeKeys[code] ?? null

/** Option turns letters into others: ⌥G types ©. Such a press is one character that is not the key's own, or a dead key. */
const isComposedOptionKey = (key: string): boolean => key === 'Dead' || (key.length === 1 && !/^[\w\s]$/.test(key))

export function eventKey(event: KeyPress, platform: OperatingSystem, physicalOption: boolean): string | null {
  const { key } = event
  // Filling in a form by a password manager sends key events without a key.
  if (typeof key !== 'string' || MODIFIER_KEYS.has(key)) return null
  if (physicalOption && platform === 'macos' && event.altKey && isComposedOptionKey(key)) {
    const physical = keyFromCode(event.code)
    if (physical) return physical
  }
  if (NON_ACTIONABLE_KEYS.has(key)) return null
  const name = KEY_LABELS[key] ?? key
  return /^[a-z]$/.test(name) ? name.toUpperCase() : name
}

/** Reads a press as it is recorded (`physicalOption`), or with the character that Option composed. */
export function chordFromEvent(
  event: KeyPress,
  platform: OperatingSystem,
  physicalOption: boolean,
): ShortcutChord | null {
  const isMac = platform === 'macos'
  // AltGr types characters, and reports itself as Ctrl and Alt.
  if (!isMac && event.getModifierState?.('AltGraph')) return null
  const key = eventKey(event, platform, physicalOption)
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

/** Exactly: one modifier more is another chord. Sequences are matched step by step by whoever runs them. */
export function shortcutMatchesEvent(
  chord: ShortcutChord | null,
  event: KeyPress,
  platform = getShortcutPlatform(),
): boolean {
  if (!chord || chord.then) return false
  return [true, false].some((physicalOption) =>
    shortcutChordEquals(chord, chordFromEvent(event, platform, physicalOption)),
  )
}
