import { dateTimeFormat } from './date-time-format.ts'
import { twoDigits } from './two-digits.ts'

/** Calendar days ("YYYY-MM-DD") of issues and projects. They have no time zone, so no conversion may shift the day. */

const DATE_ONLY = /^(\d{4})-(\d{2})-(\d{2})$/

/** The calendar day of a moment in the viewer's time zone. */
export function toDateOnly(date: Date): string {
  const year = String(date.getFullYear()).padStart(4, '0')
  return `${year}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

/** The start of the day in the viewer's time zone, or `undefined` for an invalid day. */
export function dateOnlyToLocalDate(value: string | null | undefined): Date | undefined {
  const [, year, month, day] = DATE_ONLY.exec(value ?? '') ?? []
  if (!year) return undefined
  const date = new Date(0)
  date.setHours(0, 0, 0, 0)
  // Set separately, because the constructor reads the years 0 to 99 as 1900 to 1999.
  date.setFullYear(Number(year), Number(month) - 1, Number(day))
  // Where the clocks change at midnight, the day starts later. The comparison rejects days like 30 February.
  return toDateOnly(date) === value ? date : undefined
}

export const todayDateOnly = (): string => toDateOnly(new Date())

/** Today plus a number of days. */
export function addDaysDateOnly(days: number): string {
  const now = new Date()
  // Noon, because midnight may not exist on a day when the clocks change.
  return toDateOnly(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, 12))
}

export const isPastDateOnly = (value: string | null | undefined): boolean =>
  dateOnlyToLocalDate(value) !== undefined && value! < todayDateOnly()

type DateFields = Pick<Intl.DateTimeFormatOptions, 'year' | 'month' | 'day'>

/** Returns an empty string for an invalid day. */
export function formatDateOnly(value: string | null | undefined, fields: DateFields, locale: string): string {
  const date = dateOnlyToLocalDate(value)
  return date ? dateTimeFormat(locale, fields).format(date) : ''
}
