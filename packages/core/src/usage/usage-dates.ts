import { dateTimeFormat } from '../lib/date-time-format.ts'

/**
 * Calendar days ("YYYY-MM-DD") of usage reports. The server determines them in the viewer's time zone. All other
 * computations ignore time zones.
 */

const DAY_MS = 86_400_000

const toIso = (time: number) => new Date(time).toISOString().slice(0, 10)

function toTime(iso: string): number {
  const [year, month, day] = iso.split('-').map((part) => Number(part) || undefined)
  return Date.UTC(year ?? 1970, (month ?? 1) - 1, day ?? 1)
}

/** Falls back to the system's time zone if the browser doesn't support the given one. */
export const todayIso = (tz?: string): string =>
  dateTimeFormat('en-CA', { timeZone: tz || undefined, year: 'numeric', month: '2-digit', day: '2-digit' }).format(
    Date.now(),
  )

export const addDaysIso = (iso: string, days: number): string => toIso(toTime(iso) + days * DAY_MS)

export const diffDaysIso = (from: string, to: string): number => Math.round((toTime(to) - toTime(from)) / DAY_MS)

/** The Monday on or before a day. */
export const weekStartIso = (iso: string): string => addDaysIso(iso, -((new Date(toTime(iso)).getUTCDay() + 6) % 7))

const shortDate = new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric', timeZone: 'UTC' })

/** "Mar 7", the same in all languages. */
export const formatShortDate = (iso: string): string => shortDate.format(toTime(iso))

/** "3/7", for chart axes. */
export function formatDateLabel(iso: string): string {
  const date = new Date(toTime(iso))
  return `${date.getUTCMonth() + 1}/${date.getUTCDate()}`
}

/** The change in percent, rounded. Undefined if the previous value is 0. */
export const pctChange = (current: number, previous: number): number | undefined =>
  previous <= 0 ? undefined : Math.round(((current - previous) / previous) * 100)
