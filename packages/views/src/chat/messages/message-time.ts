/** Formats the time of a message. The date is omitted if it is today. Returns an empty text for an invalid date. */
export function formatMessageTime(dateStr: string, locale: string, now = new Date()): string {
  const date = new Date(dateStr)
  if (Number.isNaN(date.getTime())) return ''
  const time = { hour: '2-digit', minute: '2-digit' } as const
  if (date.toDateString() === now.toDateString()) return date.toLocaleTimeString(locale, time)
  return date.toLocaleString(locale, {
    month: 'numeric',
    day: 'numeric',
    ...(date.getFullYear() !== now.getFullYear() && { year: 'numeric' }),
    ...time,
  })
}
