import type { Frames } from '@quorvel/views/testing/frames.ts'

/**
 * Prints one line of the table that `npm run bench` creates. A value beyond its target is marked, but doesn't
 * fail, because machines differ.
 */
export function figure(name: string, value: number, unit: string, atMost?: number): void {
  const shown = value.toFixed(value < 10 ? 2 : 0)
  const goal = atMost === undefined ? '' : `goal ${atMost} ${unit}`
  const mark = atMost !== undefined && value > atMost ? 'over' : ''
  console.log(`${name.padEnd(84)}${shown.padStart(7)} ${unit.padEnd(6)}${goal.padEnd(15)}${mark}`.trimEnd())
}
export const median = (values: number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN

/**
 * Prints the share of slow frames minus that of an empty page. It can be negative if the machine's load has
 * decreased meanwhile.
 */
export const slowFrameFigure = (name: string, slow: number, slowOfEmptyPage: number): void =>
  figure(`${name}, less those of an empty page`, (slow - slowOfEmptyPage) * 100, '%', 5)

/** Prints two lines for each kind of movement. */
export function frameFigures(what: string, movements: Record<string, Frames>, emptyPage: Frames): void {
  for (const [during, { slow, percentile95 }] of Object.entries(movements)) {
    slowFrameFigure(`${what}: frames over 20 ms ${during}`, slow, emptyPage.slow)
    figure(`${what}: 95th percentile ${during}`, percentile95, 'ms', 20)
  }
}
