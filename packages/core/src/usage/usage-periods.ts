import { addDaysIso, diffDaysIso, formatDateLabel, formatShortDate, todayIso, weekStartIso } from './usage-dates.ts'

/** A week from Monday to Sunday. */
export interface WeekShell {
  weekStart: string
  weekEnd: string
  label: string
  rangeLabel: string
  /**
   * The number of days in the week for which there is data, from 1 to 7. The current week ends today, and the first
   * week may start later than Monday.
   */
  daysCovered: number
  partial: boolean
}

export interface DayShell {
  date: string
  label: string
}

interface Dated {
  date?: string
}

const later = (one: string, other: string) => (one > other ? one : other)
const earlier = (one: string, other: string) => (one < other ? one : other)

export function coveredDaysInWeek(weekStart: string, weekEnd: string, today: string, earliestDay = weekStart): number {
  const days = diffDaysIso(later(weekStart, earliestDay), earlier(weekEnd, today)) + 1
  return Math.min(7, Math.max(1, days))
}

/** The current week and the previous ones, oldest first. */
export function buildWeekShells(tz: string | undefined, weekCount: number, earliestDay?: string): WeekShell[] {
  const today = todayIso(tz)
  const count = Math.max(1, Math.floor(weekCount))
  return Array.from({ length: count }, (_, index) => {
    const weekStart = addDaysIso(weekStartIso(today), (index - count + 1) * 7)
    const weekEnd = addDaysIso(weekStart, 6)
    const daysCovered = coveredDaysInWeek(weekStart, weekEnd, today, earliestDay)
    const label = formatShortDate(weekStart)
    const rangeLabel = `${label} – ${formatShortDate(weekEnd)}`
    return { weekStart, weekEnd, label, rangeLabel, daysCovered, partial: daysCovered < 7 }
  })
}

/** The number of calendar weeks within the given number of days up to today. */
export function weeksInPeriod(tz: string | undefined, days: number): { weekCount: number; earliestDay: string } {
  const today = todayIso(tz)
  const earliestDay = addDaysIso(today, 1 - days)
  return { weekCount: diffDaysIso(weekStartIso(earliestDay), weekStartIso(today)) / 7 + 1, earliestDay }
}

/** Adds up rows by day, oldest first. Days without rows are omitted. */
export function sumByDay<Row extends Dated, Sums extends object>(
  rows: readonly Row[],
  start: () => Sums,
  add: (sums: Sums, row: Row) => void,
): (DayShell & Sums)[] {
  const days = new Map<string, DayShell & Sums>()
  for (const row of rows) {
    const date = row.date ?? ''
    let day = days.get(date)
    if (!day) days.set(date, (day = { ...start(), date, label: formatDateLabel(date) }))
    add(day, row)
  }
  return [...days.values()].toSorted((a, b) => (a.date < b.date ? -1 : 1))
}

/** Adds up rows by week. Weeks without rows keep their initial values. */
export function sumByWeek<Row extends Dated, Sums extends object>(
  rows: readonly Row[],
  weeks: readonly WeekShell[],
  earliestDay: string | undefined,
  start: () => Sums,
  add: (sums: Sums, row: Row) => void,
): (WeekShell & Sums)[] {
  const sums = weeks.map((week) => ({ ...start(), ...week }))
  const weekOfDay = new Map(
    sums.flatMap((week) => Array.from({ length: 7 }, (_, day) => [addDaysIso(week.weekStart, day), week] as const)),
  )
  for (const row of rows) {
    const date = row.date ?? ''
    const week = earliestDay !== undefined && date < earliestDay ? undefined : weekOfDay.get(date)
    if (week) add(week, row)
  }
  return sums
}
