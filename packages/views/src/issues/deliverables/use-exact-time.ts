import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { useLocale } from '@quorvel/core/lib/use-t.ts'

/** Formats a date and time. Returns an empty string without a time. */
export function useExactTime(): (time: string | undefined) => string {
  const locale = useLocale()
  const timeZone = useViewingTimezone()
  return (time) =>
    time ? new Date(time).toLocaleString(locale, { timeZone, dateStyle: 'medium', timeStyle: 'short' }) : ''
}
