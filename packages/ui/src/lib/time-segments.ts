import { twoDigits } from '@quorvel/core/lib/two-digits.ts'

/**
 * Formats an hour or minute with two digits. `beyond` corrects a number that is out of range. Anything after the number
 * is ignored, as in "9am".
 */
function write(text: string, min: number, max: number, beyond: (value: number) => number): string {
  const value = Number.parseInt(text, 10)
  const kept = Number.isNaN(value) ? min : value > max || value < min ? beyond(value) : value
  return twoDigits(kept)
}

export const clampSegment = (text: string, min: number, max: number): string =>
  write(text, min, max, (value) => (value > max ? max : min))

export const wrapSegment = (text: string, min: number, max: number): string =>
  write(text, min, max, (value) => (value > max ? min : max))

/** Splits a time into the displayed hour and minute. An invalid time results in the nearest valid one. */
export function readTime(value: string | null | undefined, hourMin = 0): { hour: string; minute: string } {
  const [hour = '', minute = '0'] = (value ?? '').split(':')
  return { hour: clampSegment(hour, hourMin, 23), minute: clampSegment(minute, 0, 59) }
}
