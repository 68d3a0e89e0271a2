import type { CumulativeStep } from './issue-run-timeline.ts'

const round12 = (value: number) => Number(value.toPrecision(12))

/** Round ticks for a scale that starts at 0. The last one is the top of the scale. */
export function niceTicks(max: number, maxCount = 4): number[] {
  if (!(max > 0)) return []
  const magnitude = 10 ** Math.floor(Math.log10(max / maxCount))
  const step = ([1, 2, 2.5, 5].find((factor) => max / (factor * magnitude) <= maxCount) ?? 10) * magnitude
  const ticks: number[] = []
  do ticks.push(round12(step * (ticks.length + 1)))
  while (ticks.at(-1)! < max)
  return ticks
}

export interface AxisTick {
  t: number
  kind: 'day' | 'hour'
}

const HOUR_MS = 3_600_000
/** Longer time spans get ticks for days instead of hours. */
export const LONGEST_IN_HOURS_MS = 36 * HOUR_MS
/** Divisors of a day, so that the ticks are at the same hours every day. */
const HOUR_STEPS = [1, 2, 3, 4, 6, 8, 12, 24]

/** Ticks for a time axis: midnights or full hours in local time. */
export function timeTicks([start, end]: readonly [number, number], maxTicks = 8): AxisTick[] {
  const span = end - start
  if (!(span > 0)) return []
  const ticks: AxisTick[] = []
  const date = new Date(start)
  if (span > LONGEST_IN_HOURS_MS) {
    const every = Math.max(1, Math.ceil(Math.ceil(span / (24 * HOUR_MS)) / maxTicks))
    date.setHours(0, 0, 0, 0)
    date.setDate(date.getDate() + 1)
    for (; date.getTime() <= end; date.setDate(date.getDate() + every)) ticks.push({ t: date.getTime(), kind: 'day' })
    return ticks
  }
  const step = HOUR_STEPS.find((hours) => span / (hours * HOUR_MS) <= maxTicks) ?? 24
  date.setMinutes(0, 0, 0)
  while (date.getHours() % step !== 0 || date.getTime() <= start) date.setHours(date.getHours() + 1)
  for (; date.getTime() < end; date.setHours(date.getHours() + step)) ticks.push({ t: date.getTime(), kind: 'hour' })
  return ticks
}

/** SVG paths for the cumulative cost in a 1000 × 100 box. The curve steps up where a run ends. */
export function stepCurvePath(
  steps: readonly CumulativeStep[],
  [start, end]: readonly [number, number],
  yMax: number,
): { line: string; area: string } {
  let y = '100.00'
  const segments = ['M0,100']
  for (const { t, cost } of steps) {
    const x = (((t - start) / (end - start)) * 1000).toFixed(2)
    const next = ((1 - cost / yMax) * 100).toFixed(2)
    segments.push(`L${x},${y}`, `L${x},${next}`)
    y = next
  }
  const line = [...segments, `L1000,${y}`].join(' ')
  return { line, area: `${line} L1000,100 L0,100 Z` }
}
