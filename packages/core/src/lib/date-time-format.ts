const formats = new Map<string, Intl.DateTimeFormat>()

/**
 * Cached, because creating a format is slow, and lists format thousands of times. If this machine doesn't know the time
 * zone, the format uses the system's.
 */
export function dateTimeFormat(locale: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const key = locale + JSON.stringify(options)
  let format = formats.get(key)
  if (!format) {
    try {
      format = new Intl.DateTimeFormat(locale, options)
    } catch {
      format = new Intl.DateTimeFormat(locale, { ...options, timeZone: undefined })
    }
    formats.set(key, format)
  }
  return format
}
