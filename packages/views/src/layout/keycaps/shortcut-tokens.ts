/*
 * Turns one step of a shortcut into a list of keys to draw, each with a label and either a symbol
 * or text. `shortcutTokens` picks the modifiers that are held from a table for the platform, then
 * adds the main key. It doesn't read `then`, so the caller has to pass the steps of a sequence one
 * at a time.
 */
import type { OperatingSystem } from '@quorvel/core/desktop/bridge.ts'
import { metaKeyName, type ShortcutChord, type ShortcutModifiers } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import type { KbdGlyphName } from './kbd-glyph.tsx'

interface TokenLook {
  /** The name of the key. */
  label: string
  /**
   * When both this and `glyph` are missing, the label is shown instead.
   */
  text?: string
  glyph?: KbdGlyphName
}

/** One key of a shortcut, with the text or symbol to show. */
export interface ShortcutToken extends TokenLook {
  /**
   * The modifier's name, or `key-` and the main key. The prefix keeps the two kinds apart, so ids
   * are unique within a shortcut.
   */
  id: string
}

const glyph = (name: KbdGlyphName, label: string): TokenLook => ({ label, glyph: name })
const text = (label: string): TokenLook => ({ label, text: label })

type ModifierLooks = Partial<Record<keyof ShortcutModifiers, TokenLook>>

/** The modifier keys, in the order that is usual on each platform. */
const macModifiers: ModifierLooks = {
  control: glyph('control', 'Control'),
  alt: glyph('option', 'Option'),
  shift: glyph('shift', 'Shift'),
  primary: glyph('command', 'Command'),
  meta: text('Meta'),
}
/**
 * The order of the properties is the order on screen, because `shortcutTokens` reads them with
 * `Object.entries`. Sorting them would rearrange the keycaps.
 */
const modifiersOf = (platform: OperatingSystem): ModifierLooks =>
  platform === 'macos'
    ? macModifiers
    : {
        primary: text('Ctrl'),
        control: text('Control'),
        meta: text(metaKeyName(platform)),
        alt: text('Alt'),
        shift: glyph('shift', 'Shift'),
      }

/**
 * Keys without an entry, such as letters, are shown under their own name.
 */
const KEY_TOKENS: Partial<Record<string, TokenLook>> = {
  Enter: glyph('enter', 'Enter'),
  Backspace: glyph('backspace', 'Backspace'),
  Delete: glyph('forwardDelete', 'Delete'),
  Up: glyph('arrowUp', 'Up Arrow'),
  Down: glyph('arrowDown', 'Down Arrow'),
  Left: glyph('arrowLeft', 'Left Arrow'),
  Right: glyph('arrowRight', 'Right Arrow'),
  Space: text('Space'),
  Tab: glyph('tab', 'Tab'),
  Escape: text('Esc'),
  Plus: text('+'),
  Minus: text('−'),
  Equals: text('='),
  Underscore: text('_'),
}

/** Returns the keys of a shortcut: first the modifiers, then the main key. */
export function shortcutTokens({ key, modifiers }: ShortcutChord, platform: OperatingSystem): ShortcutToken[] {
  // Outside macOS, a chord with `shift` and `primary` held and the key `K` gives the ids
  // `primary`, `shift` and `key-K`, whatever the order in `modifiers`.
  const held = Object.entries(modifiersOf(platform)).filter(([name]) => modifiers[name as keyof ShortcutModifiers])
  return [...held.map(([id, look]) => ({ id, ...look })), { id: `key-${key}`, ...(KEY_TOKENS[key] ?? text(key)) }]
}

/**
 * A symbol counts as one character however long its label is. `+` is compact as well, but `Esc`
 * isn't.
 */
export const isSingleCompactToken = ({ glyph: sign, text: shown, label }: ShortcutToken): boolean =>
  sign !== undefined || (shown ?? label).length <= 1
