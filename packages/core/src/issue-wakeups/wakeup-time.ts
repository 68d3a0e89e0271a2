const formats = new Map<string, Intl.DateTimeFormat>()

/** Cached: creating a format takes a quarter of a millisecond, and a list of rules formats thousands of times. */
function formatOf(locale: string, timeZone: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const key = [locale, timeZone, ...Object.keys(options)].join(' ')
  let format = formats.get(key)
  if (!format) {
    try {
      format = new Intl.DateTimeFormat(locale, { timeZone, ...options })
    } catch {
      // The profile may name a time zone that this machine doesn't know.
      format = new Intl.DateTimeFormat(locale, options)
    }
    formats.set(key, format)
  }
  return format
}

const time = { hour: '2-digit', minute: '2-digit' } as const
const day = { month: 'short', day: 'numeric' } as const
const year = { year: 'numeric' } as const

/** Compares the calendar date of two times in the time zone, or only the year. */
const isSame = (fields: typeof year | (typeof day & typeof year), one: number, other: number, timeZone: string) => {
  const format = formatOf('en', timeZone, fields)
  return format.format(one) === format.format(other)
}

export const isToday = (moment: number, timeZone: string, now = Date.now()): boolean =>
  isSame({ ...day, ...year }, moment, now, timeZone)

/**
 * Hour and minute, plus the date unless it is today, plus the year unless it is the current one. Returns an invalid time
 * unchanged.
 */
export function formatWakeupTime(value: string, locale: string, timeZone = 'UTC', now = Date.now()): string {
  const moment = Date.parse(value)
  if (Number.isNaN(moment)) return value
  const fields = {
    ...(!isSame(year, moment, now, timeZone) && year),
    ...(!isToday(moment, timeZone, now) && day),
    ...time,
  }
  return formatOf(locale, timeZone, fields).format(moment)
}

export function formatWakeupDate(value: string, locale: string, timeZone: string): string {
  const moment = Date.parse(value)
  return Number.isNaN(moment) ? value : formatOf(locale, timeZone, day).format(moment)
}
