import { useCallback } from 'react'
import { twoDigits } from '../lib/two-digits.ts'
import { useT, type Lookup } from '../lib/use-t.ts'
import { consecutiveRuns } from './cron-fields.ts'
import type { ScheduleConfig, ScheduleDays, ScheduleTime } from './schedule-config.ts'

/** Translation keys of the days, starting with Sunday. */
export const DAY_KEYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const

const dayName = (t: Lookup, day: number): string => t(($) => $.schedule_editor.describe.days_long[DAY_KEYS[day]!])

/**
 * Formats a list of days. Three or more consecutive days become a range, which never continues from Saturday to Sunday.
 */
export function formatDayList(t: Lookup, days: readonly number[]): string {
  const names = consecutiveRuns(days).flatMap(([lo, hi]) => {
    if (hi - lo < 2) return lo === hi ? [dayName(t, lo)] : [dayName(t, lo), dayName(t, hi)]
    return t(($) => $.schedule_editor.describe.days_range, { from: dayName(t, lo), to: dayName(t, hi) })
  })
  return names.join(t(($) => $.schedule_editor.describe.days_join))
}

function describeTime(t: Lookup, time: ScheduleTime): string[] {
  if (time.kind === 'at') return [t(($) => $.schedule_editor.describe.time_at, { time: time.time })]
  const { unit, interval, window } = time
  const minute = twoDigits(time.minute)
  const range = window ? [t(($) => $.schedule_editor.describe.window, { from: window.from, to: window.to })] : []
  if (unit === 'minutes')
    return [
      interval === 1
        ? t(($) => $.schedule_editor.describe.time_every_minute)
        : t(($) => $.schedule_editor.describe.time_every_minutes, { interval }),
      ...range,
    ]
  // The times of the window already include the minute.
  if (window)
    return [
      interval === 1
        ? t(($) => $.schedule_editor.describe.time_every_hour_window)
        : t(($) => $.schedule_editor.describe.time_every_hours_window, { interval }),
      ...range,
    ]
  return [
    interval === 1
      ? t(($) => $.schedule_editor.describe.time_every_hour, { minute })
      : t(($) => $.schedule_editor.describe.time_every_hours, { interval, minute }),
  ]
}

function describeDays(t: Lookup, days: ScheduleDays): string {
  switch (days.kind) {
    case 'weekly':
      return formatDayList(t, days.daysOfWeek)
    case 'monthly':
      return t(($) => $.schedule_editor.describe.days_monthly, { day: days.dayOfMonth })
    default:
      return t(($) => $.schedule_editor.describe.days_every)
  }
}

/**
 * Describes a schedule in words, without its time zone. Null for a schedule that is stored as a raw cron expression.
 * `t` must use the namespace "autopilots".
 */
export const describeSchedule = (t: Lookup, { raw, time, days }: ScheduleConfig): string | null =>
  raw === null ? [...describeTime(t, time), describeDays(t, days)].join(' · ') : null

export function useDescribeSchedule(): (config: ScheduleConfig) => string | null {
  const { t } = useT('autopilots')
  return useCallback((config) => describeSchedule(t, config), [t])
}
