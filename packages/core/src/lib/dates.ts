/** Calendar days, "YYYY-MM-DD", as issues and projects carry them. They have no time zone: nothing here may shift the day. */

const DATE_ONLY = /^(\d{4})-(\d{2})-(\d{2})$/

/** The day on which a moment falls for the viewer. */
export function toDateOnly(date: Date): string {
  const year = String(date.getFullYear()).padStart(4, '0')
  const month = String(date.getMonth() + 1).padStart(2, '0')
  return `${year}-${month}-${String(date.getDate()).padStart(2, '0')}`
}

/** The start of the day for the viewer; nothing for a text that is no day. */
export function dateOnlyToLocalDate(value: string | null | undefined): Date | undefined {
  const [, year, month, day] = DATE_ONLY.exec(value ?? '') ?? []
  if (!year) return undefined
  const date = new Date(0)
  date.setHours(0, 0, 0, 0)
  // Not given to the constructor, which takes the years 0 to 99 for 1900 to 1999.
  date.setFullYear(Number(year), Number(month) - 1, Number(day))
  // Where clocks change at midnight the day begins later; any moment of it will do. 30 February is no day.
  return toDateOnly(date) === value ? date : undefined
}

export const todayDateOnly = (): string => toDateOnly(new Date())

/** Today, moved by some days. */
export function addDaysDateOnly(days: number): string {
  const now = new Date()
  // Noon exists on every day.
  return toDateOnly(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, 12))
}

export const isPastDateOnly = (value: string | null | undefined): boolean =>
  dateOnlyToLocalDate(value) !== undefined && value! < todayDateOnly()

type DateFields = Pick<Intl.DateTimeFormatOptions, 'year' | 'month' | 'day'>

const formats = new Map<string, Intl.DateTimeFormat>()

/** A new format costs more than everything else on a card. */
function formatOf(fields: DateFields, locale: string): Intl.DateTimeFormat {
  const key = [locale, fields.year, fields.month, fields.day].join()
  let format = formats.get(key)
  if (!format) formats.set(key, (format = new Intl.DateTimeFormat(locale, fields)))
  return format
}

/** Empty for a text that is no day. */
export function formatDateOnly(value: string | null | undefined, fields: DateFields, locale: string): string {
  const date = dateOnlyToLocalDate(value)
  return date ? formatOf(fields, locale).format(date) : ''
}
