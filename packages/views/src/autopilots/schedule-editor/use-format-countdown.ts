/*
 * Splits the time left into days, hours and minutes and picks one of four translated texts by the
 * largest unit that isn't zero.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCallback } from 'react'

const MINUTE_MS = 60_000

/** Returns a function that formats the time from `now` to `target`, both in milliseconds. */
export function useFormatCountdown(): (target: number, now: number) => string {
  const { t } = useT('autopilots')
  return useCallback(
    (target, now) => {
      const left = target - now
      // Also covers a target that has passed, where `left` is negative.
      if (left < MINUTE_MS) return t(($) => $.schedule_editor.countdown.less_than_minute)
      // Units are rounded down: 93,900,000 ms are 1565 minutes, 26 hours and 1 day, so `hours` is
      // 2 and `minutes` is 5.
      const allMinutes = Math.floor(left / MINUTE_MS)
      const allHours = Math.floor(allMinutes / 60)
      const days = Math.floor(allHours / 24)
      const [hours, minutes] = [allHours % 24, allMinutes % 60]
      if (days > 0) return t(($) => $.schedule_editor.countdown.days_hours, { days, hours, minutes })
      return allHours > 0
        ? t(($) => $.schedule_editor.countdown.hours_minutes, { hours, minutes })
        : t(($) => $.schedule_editor.countdown.minutes, { minutes })
    },
    [t],
  )
}
