import type { OperatingSystem } from '../desktop/bridge.ts'
import { SHORTCUT_ACTION_BY_ID, type ShortcutActionId } from './shortcut-actions.ts'
import { hasModifier, isPlainShortcut, shortcutFirstStep, type ShortcutChord } from './shortcut-chord.ts'
import { getShortcutPlatform, getShortcutRuntime } from './shortcut-platform.ts'

const digits = Array.from({ length: 9 }, (_, index) => String(index + 1))

/**
 * Keys that can't be used with the primary modifier, with additional modifiers in front, such as "shift+Z". Applies to
 * browsers and the desktop: editing, reload, close and zoom.
 */
const PRIMARY_RESERVED_VARIANTS = new Set(
  'A C V X Z shift+V shift+Z R shift+R alt+R W 0 Plus Equals Minus shift+Plus shift+Underscore'.split(' '),
)
/** Keys that are only reserved in browsers. */
const BROWSER_ONLY_PRIMARY_RESERVED_KEYS = new Set(['D', 'G', 'H', 'L', 'N', 'O', 'P', 'S', 'T', 'U'])
const MACOS_PRIMARY_RESERVED_VARIANTS = new Set(
  'Q shift+Q H alt+H M alt+M Space alt+Space control+Space control+F control+Q ` shift+~ shift+3 shift+4 shift+5'.split(
    ' ',
  ),
)
/** The desktop's main process handles these before the page receives them. */
const desktopVariants = [...digits, ...digits.map((digit) => `shift+${digit}`), ',', 'shift+N']
const MACOS_DESKTOP_PRIMARY_RESERVED_VARIANTS = new Set([...desktopVariants, 'alt+I'])
const OTHER_DESKTOP_PRIMARY_RESERVED_VARIANTS = new Set([...desktopVariants, 'Y', 'shift+I', 'Escape', 'alt+Delete'])

/** Keys without a modifier that are used for navigation and editing. */
const PLAIN_GLOBAL_RESERVED_KEYS = new Set(
  'Enter Escape Space Backspace Delete Up Down Left Right Home End PageUp PageDown ContextMenu Insert'.split(' '),
)

const arrows = new Set(['Up', 'Down', 'Left', 'Right'])

const variantOf = ({ key, modifiers }: ShortcutChord): string =>
  [...(['control', 'meta', 'alt', 'shift'] as const).filter((name) => modifiers[name]), key].join('+')

/** Whether the browser, the desktop window or the system uses a chord, so that the page may never receive it. */
export function isReservedShortcut(
  chord: ShortcutChord,
  platform: OperatingSystem = getShortcutPlatform(),
  runtime = getShortcutRuntime(),
): boolean {
  const { key, modifiers } = chord
  const [isMac, isDesktop] = [platform === 'macos', runtime === 'desktop']
  if (key === 'F5') return true
  if (modifiers.primary) {
    const variant = variantOf(chord)
    const desktop = isMac ? MACOS_DESKTOP_PRIMARY_RESERVED_VARIANTS : OTHER_DESKTOP_PRIMARY_RESERVED_VARIANTS
    if (
      PRIMARY_RESERVED_VARIANTS.has(variant) ||
      (BROWSER_ONLY_PRIMARY_RESERVED_KEYS.has(key) && !(isDesktop && variant === key)) ||
      (isMac && MACOS_PRIMARY_RESERVED_VARIANTS.has(variant)) ||
      (isDesktop && desktop.has(variant))
    )
      return true
  }
  if (isMac) return modifiers.control && arrows.has(key)
  return modifiers.meta || (modifiers.alt && (key === 'Tab' || key === 'F4'))
}

const hasCommandModifier = ({ modifiers }: ShortcutChord): boolean =>
  modifiers.primary || modifiers.control || modifiers.meta

const isPlainLetter = (chord: ShortcutChord): boolean => /^[A-Z]$/.test(chord.key) && !hasModifier(chord)

/** Whether an action can have a sequence of two plain letters. Only navigation actions can. */
const takesSequences = (actionId: ShortcutActionId): boolean =>
  SHORTCUT_ACTION_BY_ID[actionId].category === 'navigation'

const isSequenceAllowedForAction = (actionId: ShortcutActionId, chord: ShortcutChord): boolean =>
  takesSequences(actionId) &&
  isPlainLetter(shortcutFirstStep(chord)) &&
  chord.then !== undefined &&
  isPlainLetter(chord.then)

/**
 * Whether a recorded chord can be the first step of a sequence. Only G can, because all other letters are shortcuts
 * themselves.
 */
export const canStartShortcutSequence = (actionId: ShortcutActionId, chord: ShortcutChord): boolean =>
  takesSequences(actionId) && isPlainShortcut(chord, 'G')

export function isShortcutAllowedForAction(
  actionId: ShortcutActionId,
  chord: ShortcutChord,
  platform: OperatingSystem = getShortcutPlatform(),
  runtime = getShortcutRuntime(),
): boolean {
  if (chord.then) return isSequenceAllowedForAction(actionId, chord)
  if (chord.key.trim() === '' || chord.key === 'Tab' || isReservedShortcut(chord, platform, runtime)) return false
  // Only Enter can send, with or without the primary modifier.
  if (actionId === 'send') return variantOf(chord) === 'Enter'
  if (actionId === 'voiceInput')
    return hasCommandModifier(chord) || (chord.modifiers.alt && (chord.key === 'Space' || chord.key.length > 1))
  if (SHORTCUT_ACTION_BY_ID[actionId].allowInEditable) return hasCommandModifier(chord)
  return hasModifier(chord) || !PLAIN_GLOBAL_RESERVED_KEYS.has(chord.key)
}
