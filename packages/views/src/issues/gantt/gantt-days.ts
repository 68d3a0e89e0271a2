import type { GanttZoom } from '@quorvel/core/issues/stores/view-state.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'

/*
 * The chart represents a day as a timestamp of its start in UTC, in milliseconds. So an issue's due date is in the same column for users
 * in all time zones.
 */

export const MS_PER_DAY = 86_400_000

export const DAY_PX_BY_ZOOM: Readonly<Record<GanttZoom, number>> = { day: 36, week: 14, month: 6 }

/** The minimum number of days that the chart shows before and after today. */
const PAD_DAYS_BY_ZOOM: Readonly<Record<GanttZoom, number>> = { day: 21, week: 60, month: 180 }

export const startOfDayUTC = (moment: number): number => Math.floor(moment / MS_PER_DAY) * MS_PER_DAY
export const addDays = (moment: number, days: number): number => moment + days * MS_PER_DAY
export const daysBetween = (from: number, to: number): number => Math.round((to - from) / MS_PER_DAY)

export const isWeekStartUTC = (day: number): boolean => new Date(day).getUTCDay() === 1
export const isMonthStartUTC = (day: number): boolean => new Date(day).getUTCDate() === 1

/** Returns undefined if the date is missing or invalid, such as February 30. */
export function parseDay(value: string | null | undefined): number | undefined {
  const day = value && /^\d{4}-\d\d-\d\d$/.test(value) ? Date.parse(value) : Number.NaN
  return Number.isNaN(day) || !new Date(day).toISOString().startsWith(value!) ? undefined : day
}

export interface DayRange {
  start: number
  /** The day after the last one. */
  end: number
}

/** Returns the range that contains all dates of the issues, and some days before and after today. */
export function computeRange(
  issues: readonly Pick<Issue, 'start_date' | 'due_date'>[],
  today: number,
  zoom: GanttZoom,
): DayRange {
  const pad = PAD_DAYS_BY_ZOOM[zoom]
  let [first, last] = [addDays(today, -pad), addDays(today, pad)]
  // Parses each date only once, because thousands of issues share a few hundred dates.
  const days = new Set<string | null | undefined>()
  for (const { start_date: start, due_date: due } of issues) days.add(start).add(due)
  for (const value of days) {
    const day = parseDay(value)
    if (day === undefined) continue
    first = Math.min(first, day)
    last = Math.max(last, day)
  }
  const margin = Math.max(2, Math.round(pad / 6))
  return { start: addDays(startOfDayUTC(first), -margin), end: addDays(startOfDayUTC(last), margin + 1) }
}

export interface Bar {
  /** The first day, and the one after the last, counted from the start of the chart. */
  from: number
  to: number
  /** Whether the issue has only one date. */
  isMarker: boolean
  /** Whether the due date is before the start date. */
  isInverted: boolean
}

/** Returns the position of an issue's bar in the chart. Returns null if the issue has no valid date in the chart's range. */
export function barOf(
  { start_date, due_date }: Pick<Issue, 'start_date' | 'due_date'>,
  { start, end }: DayRange,
): Bar | null {
  const dates = [parseDay(start_date), parseDay(due_date)]
  const days = dates.filter((day) => day !== undefined)
  if (days.length === 0) return null
  const from = Math.max(daysBetween(start, Math.min(...days)), 0)
  const to = Math.min(daysBetween(start, Math.max(...days)) + 1, daysBetween(start, end))
  if (to <= from) return null
  return { from, to, isMarker: days.length === 1, isInverted: days.length === 2 && days[0]! > days[1]! }
}

export interface MonthBlock {
  /** The month's first day in the chart. */
  start: number
  from: number
  to: number
}

/** Returns the months that overlap the given days. Months at the ends of the chart can be incomplete. */
export function monthBlocks({ start, end }: DayRange, from: number, to: number): MonthBlock[] {
  const blocks: MonthBlock[] = []
  const until = Math.min(addDays(start, to), end)
  const first = new Date(addDays(start, from))
  let month = Math.max(Date.UTC(first.getUTCFullYear(), first.getUTCMonth()), start)
  while (month < until) {
    const day = new Date(month)
    const next = Math.min(Date.UTC(day.getUTCFullYear(), day.getUTCMonth() + 1), end)
    blocks.push({ start: month, from: daysBetween(start, month), to: daysBetween(start, next) })
    month = next
  }
  return blocks
}
