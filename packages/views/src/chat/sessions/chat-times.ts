import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'

/** Formats the time of a chat in the list. Shows only the time for today, and otherwise only the date. */
export function formatChatTime(date: string, locale: string): string {
  const [time, now] = [new Date(date), new Date()]
  if (Number.isNaN(time.getTime())) return ''
  if (time.toDateString() === now.toDateString())
    return time.toLocaleTimeString(locale, { hour: '2-digit', minute: '2-digit' })
  if (time.getFullYear() === now.getFullYear())
    return time.toLocaleDateString(locale, { month: 'numeric', day: 'numeric' })
  return time.toLocaleDateString(locale)
}

/** Returns a function that formats a past time in a short form such as "5 min". After a week, it returns the date. */
export function useFormatTimeAgo(): (date: string) => string {
  const { t } = useT('chat')
  const locale = useLocale()
  return useCallback(
    (date) => {
      const minutes = Math.floor((Date.now() - Date.parse(date)) / 60_000)
      if (Number.isNaN(minutes)) return ''
      const [hours, days] = [Math.floor(minutes / 60), Math.floor(minutes / (60 * 24))]
      if (minutes < 1) return t(($) => $.session_history.time.just_now)
      if (minutes < 60) return t(($) => $.session_history.time.minutes, { count: minutes })
      if (hours < 24) return t(($) => $.session_history.time.hours, { count: hours })
      if (days < 7) return t(($) => $.session_history.time.days, { count: days })
      return new Date(date).toLocaleDateString(locale)
    },
    [t, locale],
  )
}
