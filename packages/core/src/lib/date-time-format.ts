const formats = new Map<string, Intl.DateTimeFormat>()

/**
 * Returns a formatter for dates and times. Formatters are cached, because creating one is slow and lists format
 * thousands of dates. If this machine doesn't know the requested time zone, the system's is used.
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
