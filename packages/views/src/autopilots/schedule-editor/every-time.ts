import { clockTime } from '@quorvel/core/lib/two-digits.ts'
import {
  timeParts,
  type EveryTime,
  type ScheduleTime,
  type ScheduleWindow,
} from '@quorvel/core/schedules/schedule-config.ts'

export type IntervalUnit = EveryTime['unit']

export const MAX_INTERVAL: Record<IntervalUnit, number> = { hours: 23, minutes: 59 }

/** Adjusts a time window to what cron can express: both ends have the same minute, and it can't include midnight. */
export function clampWindow({ from, to }: ScheduleWindow, unit: IntervalUnit, minute: number): ScheduleWindow {
  const [start] = timeParts(from)
  const end = Math.max(start, timeParts(to)[0])
  return unit === 'hours'
    ? { from: clockTime(start, minute), to: clockTime(end, minute) }
    : { from: clockTime(start, 0), to: clockTime(end, 59) }
}

/** Whether the window covers the whole day, which is the same as having none. */
const coversDay = ({ from, to }: ScheduleWindow): boolean => timeParts(from)[0] === 0 && timeParts(to)[0] === 23

export const withWindow = (time: EveryTime, window: ScheduleWindow | null): EveryTime => {
  const clamped = window && clampWindow(window, time.unit, time.minute)
  return { ...time, window: clamped && coversDay(clamped) ? null : clamped }
}

/** Returns the window that the controls display, even if none is set. */
export const shownWindow = ({ window, unit, minute }: EveryTime): ScheduleWindow =>
  window ?? clampWindow({ from: '00:00', to: '23:00' }, unit, minute)

/** Returns the repeated time that replaces a single time of day. `anchor` is the last one that was set. */
export function defaultEveryTime(previous: ScheduleTime, anchor: EveryTime | null): EveryTime {
  if (previous.kind === 'every') return previous
  const [hour, minute] = timeParts(previous.time)
  const base: EveryTime = anchor ?? { kind: 'every', unit: 'hours', interval: 1, minute, window: null }
  const next = { ...base, minute }
  if (!base.window) return next
  const startsHere = hour < timeParts(base.window.to)[0]
  return withWindow(next, startsHere ? { from: previous.time, to: base.window.to } : base.window)
}
