const DAY_MS = 86_400_000

const midnightOf = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime()

/** Formats a future time as briefly as possible: "14:00", "tomorrow 09:00", "Fri 09:00" or "12 Mar, 09:00". */
export function formatSnoozeTime(until: Date, now: Date, locale: string): string {
  const time = until.toLocaleTimeString(locale, { hour: 'numeric', minute: '2-digit' })
  // Rounded, because days with a clock change have 23 or 25 hours.
  const days = Math.round((midnightOf(until) - midnightOf(now)) / DAY_MS)
  if (days <= 0) return time
  if (days === 1) return `${new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }).format(1, 'day')} ${time}`
  if (days < 7) return `${until.toLocaleDateString(locale, { weekday: 'short' })} ${time}`
  return until.toLocaleString(locale, {
    month: 'short',
    day: 'numeric',
    ...(until.getFullYear() !== now.getFullYear() && { year: 'numeric' }),
    hour: 'numeric',
    minute: '2-digit',
  })
}
