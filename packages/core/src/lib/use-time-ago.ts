import { useCallback } from 'react'
import { useT } from './use-t.ts'

/** Formats a time relative to now, such as “5 minutes ago”. Returns an empty string for an invalid date. */
export function useTimeAgo(): (date: string) => string {
  const { t } = useT('common')
  return useCallback(
    (date) => {
      const minutes = Math.floor((Date.now() - Date.parse(date)) / 60_000)
      if (Number.isNaN(minutes)) return ''
      if (minutes < 1) return t(($) => $.time.just_now)
      if (minutes < 60) return t(($) => $.time.minutes_ago, { count: minutes })
      const hours = Math.floor(minutes / 60)
      if (hours < 24) return t(($) => $.time.hours_ago, { count: hours })
      return t(($) => $.time.days_ago, { count: Math.floor(hours / 24) })
    },
    [t],
  )
}
