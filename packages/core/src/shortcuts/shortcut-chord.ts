import type { OperatingSystem } from '../desktop/bridge.ts'
import { getShortcutPlatform } from './shortcut-platform.ts'

export interface ShortcutModifiers {
  /** Command on macOS, Ctrl elsewhere. */
  primary: boolean
  /** The Control key of macOS. */
  control: boolean
  /** The Windows or Super key. */
  meta: boolean
  /** Option on macOS, Alt elsewhere. */
  alt: boolean
  shift: boolean
}

/** One key press, or a sequence of two. Letters are in upper case, and keys such as arrows and space have names. */
export interface ShortcutChord {
  key: string
  modifiers: ShortcutModifiers
  /** The second step of a sequence. It can't have another one. */
  then?: ShortcutChord
}

export const MODIFIER_NAMES = [
  'primary',
  'control',
  'meta',
  'alt',
  'shift',
] as const satisfies (keyof ShortcutModifiers)[]

export const createShortcutChord = (key: string, modifiers: Partial<ShortcutModifiers> = {}): ShortcutChord => ({
  key,
  modifiers: { primary: false, control: false, meta: false, alt: false, shift: false, ...modifiers },
})

// oxlint-disable-next-line unicorn/no-thenable -- a record, which nobody awaits; stored shortcuts have the name
export const withSecondStep = (first: ShortcutChord, then: ShortcutChord): ShortcutChord => ({ ...first, then })

/** A plain key followed by a chord, such as G and then I. */
export const createShortcutSequence = (first: string, then: ShortcutChord): ShortcutChord =>
  withSecondStep(createShortcutChord(first), then)

export const shortcutFirstStep = ({ key, modifiers }: ShortcutChord): ShortcutChord => ({ key, modifiers })

export function shortcutChordEquals(one: ShortcutChord | null, other: ShortcutChord | null): boolean {
  if (!one || !other) return one === other
  return (
    one.key === other.key &&
    MODIFIER_NAMES.every((name) => one.modifiers[name] === other.modifiers[name]) &&
    shortcutChordEquals(one.then ?? null, other.then ?? null)
  )
}

export const hasModifier = ({ modifiers }: ShortcutChord): boolean => MODIFIER_NAMES.some((name) => modifiers[name])

export const isPlainShortcut = (chord: ShortcutChord, key: string): boolean =>
  chord.key === key && !chord.then && !hasModifier(chord)

/** The symbols or names of modifiers, in the platform's usual order. */
const macModifiers = { control: '⌃', alt: '⌥', shift: '⇧', primary: '⌘', meta: 'Meta' }
const otherModifiers = { primary: 'Ctrl', control: 'Control', meta: 'Super', alt: 'Alt', shift: 'Shift' }

const macKeys: Record<string, string> = { Enter: '↵', Backspace: '⌫', Delete: '⌦', Minus: '−' }
const keys: Record<string, string> = {
  Escape: 'Esc',
  Up: '↑',
  Down: '↓',
  Left: '←',
  Right: '→',
  Plus: '+',
  Minus: '-',
  Equals: '=',
  Underscore: '_',
}

export const metaKeyName = (platform: OperatingSystem): string => (platform === 'windows' ? 'Win' : 'Super')

/** Formats a chord for the platform: ⇧⌘J or Ctrl+Shift+J. */
export function formatShortcut(chord: ShortcutChord | null, platform: OperatingSystem = getShortcutPlatform()): string {
  if (!chord) return '—'
  if (chord.then) return [shortcutFirstStep(chord), chord.then].map((step) => formatShortcut(step, platform)).join(' ')
  const isMac = platform === 'macos'
  const names = isMac ? macModifiers : { ...otherModifiers, meta: metaKeyName(platform) }
  const held = Object.entries(names).filter(([name]) => chord.modifiers[name as keyof ShortcutModifiers])
  const key = (isMac ? macKeys[chord.key] : undefined) ?? keys[chord.key] ?? chord.key
  return [...held.map(([, text]) => text), key].join(isMac ? '' : '+')
}
