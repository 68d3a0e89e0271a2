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

/** A stored time as date and time, in the machine's zone where none is given. Empty for a text that is no time. */
export function formatInTimeZone(time: string, zone: string | null | undefined, language: string): string {
  const moment = Date.parse(time)
  if (Number.isNaN(moment)) return ''
  try {
    return formatOf(language, zone || undefined).format(moment)
  } catch {
    // A schedule may keep a zone that only the server knows.
    return formatOf(language, undefined).format(moment)
  }
}
