import { dateTimeFormat } from '../lib/date-time-format.ts'

/** Formats a stored time with date, by default in the system's time zone. Empty for an invalid time. */
export function formatInTimeZone(time: string, zone: string | null | undefined, language: string): string {
  const moment = Date.parse(time)
  if (Number.isNaN(moment)) return ''
  const options = { dateStyle: 'medium', timeStyle: 'short', hourCycle: 'h23' } as const
  return dateTimeFormat(language, { ...options, timeZone: zone || undefined }).format(moment)
}
