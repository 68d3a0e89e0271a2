const formats = new Map<string, Intl.DateTimeFormat>()

function formatOf(language: string, timeZone: string | undefined): Intl.DateTimeFormat {
  const key = `${language} ${timeZone}`
  let format = formats.get(key)
  if (!format) {
    format = new Intl.DateTimeFormat(language, { timeZone, dateStyle: 'medium', timeStyle: 'short', hourCycle: 'h23' })
    formats.set(key, format)
  }
  return format
}

/** Formats a stored time with date, by default in the system's time zone. Empty for an invalid time. */
export function formatInTimeZone(time: string, zone: string | null | undefined, language: string): string {
  const moment = Date.parse(time)
  if (Number.isNaN(moment)) return ''
  try {
    return formatOf(language, zone || undefined).format(moment)
  } catch {
    // A schedule may have a time zone that only the server supports.
    return formatOf(language, undefined).format(moment)
  }
}
