import { getI18n } from 'react-i18next'
import { dateTimeFormat } from '../lib/date-time-format.ts'

/**
 * Functions for the days in usage reports, which are strings such as "2026-03-07". The server assigns usage to days in
 * the viewer's time zone. Only `todayIso` therefore needs a time zone.
 */

const DAY_MS = 86_400_000

const toIso = (time: number) => new Date(time).toISOString().slice(0, 10)

function toTime(iso: string): number {
  const [year, month, day] = iso.split('-').map((part) => Number(part) || undefined)
  return Date.UTC(year ?? 1970, (month ?? 1) - 1, day ?? 1)
}

/** Returns the current day in the given time zone, or in the system's if the browser doesn't support it. */
export const todayIso = (tz?: string): string =>
  dateTimeFormat('en-CA', { timeZone: tz || undefined, year: 'numeric', month: '2-digit', day: '2-digit' }).format(
    Date.now(),
  )

export const addDaysIso = (iso: string, days: number): string => toIso(toTime(iso) + days * DAY_MS)

export const diffDaysIso = (from: string, to: string): number => Math.round((toTime(to) - toTime(from)) / DAY_MS)

/** Returns the Monday of the day's week. */
export const weekStartIso = (iso: string): string => addDaysIso(iso, -((new Date(toTime(iso)).getUTCDay() + 6) % 7))

const shortDate = new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric', timeZone: 'UTC' })

/** Formats a day as "Mar 7", in English for all languages. */
export const formatShortDate = (iso: string): string => shortDate.format(toTime(iso))

/** Formats a day in the page's language, such as "3/7", for chart axes. */
export const formatDateLabel = (iso: string): string =>
  dateTimeFormat(getI18n()?.language ?? 'en', { month: 'numeric', day: 'numeric', timeZone: 'UTC' }).format(toTime(iso))

/** Returns the change from the previous value in whole percent, or undefined if that value is 0. */
export const pctChange = (current: number, previous: number): number | undefined =>
  previous <= 0 ? undefined : Math.round(((current - previous) / previous) * 100)
