import { clamp } from '@quorvel/core/lib/clamp.ts'

/** A colour with a hue from 0 to 360 degrees, and saturation and value from 0 to 1. */
export interface Hsv {
  h: number
  s: number
  v: number
}

type Range = readonly [min: number, max: number]

/** The minimum hue difference between a random colour and the previous one, in degrees. */
const MIN_HUE_DISTANCE = 40
const SATURATION_RANGE: Range = [0.62, 0.85]
const LIGHTNESS_RANGE: Range = [0.46, 0.6]

export const clamp01 = (value: number): number => clamp(value, 0, 1)

const hexOf = (channels: readonly number[]): string =>
  `#${channels
    .map((value) =>
      Math.round(value * 255)
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`

/** Converts a hex colour to lower-case `#rrggbb`. Also accepts the short form and a missing "#". Returns null for anything else. */
export function normalizeHex(text: string): string | null {
  const digits = text.trim().replace(/^#/, '').toLowerCase()
  if (/^[\da-f]{3}$/.test(digits)) return `#${digits.replaceAll(/./g, '$&$&')}`
  return /^[\da-f]{6}$/.test(digits) ? `#${digits}` : null
}

export function hexToHsv(text: string): Hsv | null {
  const hex = normalizeHex(text)
  if (!hex) return null
  const [r, g, b] = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255) as [number, number, number]
  const v = Math.max(r, g, b)
  const delta = v - Math.min(r, g, b)
  const sector = delta === 0 ? 0 : v === r ? ((g - b) / delta) % 6 : v === g ? (b - r) / delta + 2 : (r - g) / delta + 4
  return { h: (sector * 60 + 360) % 360, s: v === 0 ? 0 : delta / v, v }
}

export function hsvToHex({ h, s, v }: Hsv): string {
  const channel = (n: number) => {
    const k = (n + h / 60) % 6
    return v - v * s * Math.max(0, Math.min(k, 4 - k, 1))
  }
  return hexOf([channel(5), channel(3), channel(1)])
}

export function hslToHex(hue: number, saturation: number, lightness: number): string {
  const reach = saturation * Math.min(lightness, 1 - lightness)
  const channel = (n: number) => {
    const k = (n + hue / 30) % 12
    return lightness - reach * Math.max(-1, Math.min(k - 3, 9 - k, 1))
  }
  return hexOf([channel(0), channel(8), channel(4)])
}

const randomIn = ([min, max]: Range): number => min + Math.random() * (max - min)

/** Returns a random vivid colour that is clearly different from `avoid`. */
export function randomOptionColor(avoid?: string): string {
  const avoided = avoid === undefined ? null : hexToHsv(avoid)
  const hue =
    avoided && avoided.s > 0 && avoided.v > 0
      ? (avoided.h + MIN_HUE_DISTANCE + Math.random() * (360 - 2 * MIN_HUE_DISTANCE)) % 360
      : randomIn([0, 360])
  return hslToHex(hue, randomIn(SATURATION_RANGE), randomIn(LIGHTNESS_RANGE))
}
