/**
 * Colours that people pick for labels, statuses and options. Each belongs to one of ten slots, so that a theme can
 * restyle all reds at once without touching what is stored.
 */
export const PALETTE_SLOTS = [
  'gray',
  'red',
  'orange',
  'yellow',
  'green',
  'teal',
  'blue',
  'indigo',
  'purple',
  'pink',
] as const
export type PaletteSlot = (typeof PALETTE_SLOTS)[number]

/** One colour for each slot, as offered in the colour picker. */
export const PALETTE_PRESETS: Record<PaletteSlot, string> = {
  gray: '#6b7280',
  red: '#ef4444',
  orange: '#f97316',
  yellow: '#eab308',
  green: '#22c55e',
  teal: '#14b8a6',
  blue: '#3b82f6',
  indigo: '#6366f1',
  purple: '#a855f7',
  pink: '#ec4899',
}

const LABEL_TEXT_COLORS = { dark: '#111827', light: '#f9fafb' }
/** Colours below this chroma count as grey. */
const NEUTRAL_CHROMA = 0.04

type Triple = [number, number, number]

function channelsOf(hex: string): Triple | null {
  const [, digits] = /^#?([\da-f]{6})$/i.exec(hex.trim()) ?? []
  if (!digits) return null
  const value = Number.parseInt(digits, 16)
  return [(value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255]
}

const linear = (channel: number) => (channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4)

/**
 * Converts a colour to the Oklab colour space: lightness and two colour axes. Returns null unless the text has six
 * hexadecimal digits.
 */
export function hexToOklab(hex: string): Triple | null {
  const channels = channelsOf(hex)
  if (!channels) return null
  const [r, g, b] = channels.map(linear) as Triple
  const l = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b)
  const m = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b)
  const s = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b)
  return [
    0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s,
    0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s,
  ]
}

const PRESET_HUES = PALETTE_SLOTS.slice(1).map((slot) => {
  const [, a, b] = hexToOklab(PALETTE_PRESETS[slot])!
  return { slot, hue: Math.atan2(b, a) }
})

/** Returns the slot to which a colour belongs. Returns null unless the text has six hexadecimal digits. */
export function paletteSlot(hex: string): PaletteSlot | null {
  const lab = hexToOklab(hex)
  if (!lab) return null
  const [, a, b] = lab
  if (Math.hypot(a, b) < NEUTRAL_CHROMA) return 'gray'
  const hue = Math.atan2(b, a)
  const distanceTo = (other: number) => Math.min(Math.abs(hue - other), 2 * Math.PI - Math.abs(hue - other))
  return PRESET_HUES.reduce((near, next) => (distanceTo(next.hue) < distanceTo(near.hue) ? next : near)).slot
}

/**
 * The CSS colour for a stored colour. Text that is not a colour is returned unchanged, so use it only in properties
 * that accept nothing but colours: in `background-color`, never in `background`.
 */
export function paletteColor<Color extends string | null | undefined>(hex: Color): Color | string {
  const slot = hex && paletteSlot(hex)
  return slot ? `var(--palette-${slot}, ${hex})` : hex
}

/**
 * Like `paletteColor`, but returns undefined unless `color` consists of six hexadecimal digits. The "#" is optional.
 */
export function labelColor(color: string): string | undefined {
  const [, digits] = /^#?([\da-f]{6})$/i.exec(color) ?? []
  return digits && paletteColor(`#${digits}`)
}

/** Returns a dark or light text colour, whichever is readable on the given background colour. */
export function labelTextColor(hex: string | null | undefined): string {
  const channels = channelsOf(hex ?? '')
  if (!channels) return LABEL_TEXT_COLORS.dark
  const [r, g, b] = channels
  return 0.299 * r + 0.587 * g + 0.114 * b > 0.55 ? LABEL_TEXT_COLORS.dark : LABEL_TEXT_COLORS.light
}
