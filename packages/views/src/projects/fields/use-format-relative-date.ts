import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'

const DAY_MS = 86_400_000

/**
 * Returns a function that formats how long ago a date was, in days or months. It returns an empty string for an invalid
 * date.
 */
export function useFormatRelativeDate(): (time: string) => string {
  const { t } = useT('projects')
  return useCallback(
    (time) => {
      const days = Math.floor((Date.now() - Date.parse(time)) / DAY_MS)
      if (Number.isNaN(days)) return ''
      if (days < 1) return t(($) => $.relative_date.today)
      if (days === 1) return t(($) => $.relative_date.one_day_ago)
      if (days < 30) return t(($) => $.relative_date.days_ago, { count: days })
      return t(($) => $.relative_date.months_ago, { count: Math.floor(days / 30) })
    },
    [t],
  )
}
