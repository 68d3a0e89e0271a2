import {
  timeParts,
  type EveryTime,
  type ScheduleTime,
  type ScheduleWindow,
} from '@quorvel/core/schedules/schedule-config.ts'

export type IntervalUnit = EveryTime['unit']

export const MAX_INTERVAL: Record<IntervalUnit, number> = { hours: 23, minutes: 59 }

const twoDigits = (value: number): string => String(value).padStart(2, '0')
export const clockTime = (hour: number, minute: number): string => `${twoDigits(hour)}:${twoDigits(minute)}`

/** Cron has one minute field for both ends of a window, and no window across midnight. */
export function clampWindow({ from, to }: ScheduleWindow, unit: IntervalUnit, minute: number): ScheduleWindow {
  const [start] = timeParts(from)
  const end = Math.max(start, timeParts(to)[0])
  return unit === 'hours'
    ? { from: clockTime(start, minute), to: clockTime(end, minute) }
    : { from: clockTime(start, 0), to: clockTime(end, 59) }
}

/** From the first hour to the last: the same as no window. */
const coversDay = ({ from, to }: ScheduleWindow): boolean => timeParts(from)[0] === 0 && timeParts(to)[0] === 23

export const withWindow = (time: EveryTime, window: ScheduleWindow | null): EveryTime => {
  const clamped = window && clampWindow(window, time.unit, time.minute)
  return { ...time, window: clamped && coversDay(clamped) ? null : clamped }
}

/** What the controls show for a window, also when none is set. */
export const shownWindow = ({ window, unit, minute }: EveryTime): ScheduleWindow =>
  window ?? clampWindow({ from: '00:00', to: '23:00' }, unit, minute)

/** The repeating time that follows a time of day. `anchor` is the one that was set before. */
export function defaultEveryTime(previous: ScheduleTime, anchor: EveryTime | null): EveryTime {
  if (previous.kind === 'every') return previous
  const [hour, minute] = timeParts(previous.time)
  const base: EveryTime = anchor ?? { kind: 'every', unit: 'hours', interval: 1, minute, window: null }
  const next = { ...base, minute }
  if (!base.window) return next
  const startsHere = hour < timeParts(base.window.to)[0]
  return withWindow(next, startsHere ? { from: previous.time, to: base.window.to } : base.window)
}
