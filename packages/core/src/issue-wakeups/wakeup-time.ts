import { dateTimeFormat } from '../lib/date-time-format.ts'

// 24 hours, like the times in descriptions of schedules.
const time = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const
const day = { month: 'short', day: 'numeric' } as const
const year = { year: 'numeric' } as const

/** Compares the calendar date of two times in the time zone, or only the year. */
const isSame = (fields: typeof year | (typeof day & typeof year), one: number, other: number, timeZone: string) => {
  const format = dateTimeFormat('en', { timeZone, ...fields })
  return format.format(one) === format.format(other)
}

export const isToday = (moment: number, timeZone: string, now = Date.now()): boolean =>
  isSame({ ...day, ...year }, moment, now, timeZone)

/**
 * Hour and minute, plus the date unless it is today, plus the year unless it is the current one. Returns an invalid
 * time unchanged.
 */
export function formatWakeupTime(value: string, locale: string, timeZone = 'UTC', now = Date.now()): string {
  const moment = Date.parse(value)
  if (Number.isNaN(moment)) return value
  const fields = {
    ...(!isSame(year, moment, now, timeZone) && year),
    ...(!isToday(moment, timeZone, now) && day),
    ...time,
  }
  return dateTimeFormat(locale, { timeZone, ...fields }).format(moment)
}

export function formatWakeupDate(value: string, locale: string, timeZone: string): string {
  const moment = Date.parse(value)
  return Number.isNaN(moment) ? value : dateTimeFormat(locale, { timeZone, ...day }).format(moment)
}
