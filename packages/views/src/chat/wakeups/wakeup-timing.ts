import type { ChatWakeupTiming } from '@quorvel/core/api/endpoints/chat.ts'
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'

const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS

/** Limits that the server enforces. */
export const WAKEUP_MAX_CHECKS = 100
export const WAKEUP_MAX_REMINDER_MS = 365 * DAY_MS
export const WAKEUP_MAX_WAIT_MS = 30 * DAY_MS

/** Intervals in seconds that the user can select for checks. */
export const INTERVAL_PRESETS_S = [300, 900, 1800, 3600, 4 * 3600, 24 * 3600]

/** Either a new time or the stored one. */
export type TimingChoice = { kind: 'keep' } | { kind: 'at'; at: number }
export const KEEP: TimingChoice = { kind: 'keep' }

interface TimingPreset {
  at: number
  /** The time from now in milliseconds. Only set for presets that are labelled with it, such as "in 3 hours". */
  inMs?: number
}

const inHours = (now: number, hours: number): TimingPreset => ({ at: now + hours * HOUR_MS, inMs: hours * HOUR_MS })

/** Returns a time on a later day in the user's time zone. `days` is the number of days from today. */
const atHour = (now: number, days: number, hour: number): TimingPreset => {
  const day = new Date(now)
  return { at: new Date(day.getFullYear(), day.getMonth(), day.getDate() + days, hour).getTime() }
}

export function reminderPresets(now: number): TimingPreset[] {
  const evening = atHour(now, 0, 18)
  return [
    inHours(now, 1),
    inHours(now, 3),
    // If the evening is less than three hours away, it is omitted, because the other presets already include a similar
    // time.
    ...(evening.at - now > 3 * HOUR_MS ? [evening] : []),
    atHour(now, 1, 9),
  ]
}

export const deadlinePresets = (now: number): TimingPreset[] => [
  inHours(now, 4),
  inHours(now, 24),
  inHours(now, 3 * 24),
  inHours(now, 7 * 24),
]

interface CheckPlan {
  intervalSeconds: number
  deadline: number
  /** True if the deadline was moved to an earlier time, because the number of checks is limited. */
  limited: boolean
}

export function checkTiming(
  { interval_seconds, expires_at }: ChatWakeup,
  interval: number | undefined,
  deadline: TimingChoice,
  now: number,
): CheckPlan {
  const intervalSeconds = interval ?? interval_seconds ?? INTERVAL_PRESETS_S[0]!
  const chosen = deadline.kind === 'at' ? deadline.at : Date.parse(expires_at ?? '')
  const limit = now + WAKEUP_MAX_CHECKS * intervalSeconds * 1000
  const limited = chosen > limit
  return { intervalSeconds, deadline: limited ? limit : chosen, limited }
}

interface EditorChoice {
  interval: number | undefined
  deadline: TimingChoice
  reminder: TimingChoice
}

const toIso = (time: number) => new Date(time).toISOString()

/**
 * Returns the fields that the user has changed, for the request to the server. Returns undefined if nothing has
 * changed.
 */
export function timingChange(
  wakeup: ChatWakeup,
  { interval, deadline, reminder }: EditorChoice,
  now: number,
): ChatWakeupTiming | undefined {
  switch (wakeup.kind) {
    case 'at':
      return reminder.kind === 'at' ? { at: toIso(reminder.at) } : undefined
    case 'condition':
      return deadline.kind === 'at' ? { expires_at: toIso(deadline.at) } : undefined
    case 'check': {
      const changed = interval === wakeup.interval_seconds ? undefined : interval
      const plan = checkTiming(wakeup, changed, deadline, now)
      const change = {
        ...(changed !== undefined && { interval_seconds: changed }),
        ...((deadline.kind === 'at' || plan.limited) && { expires_at: toIso(plan.deadline) }),
      }
      return Object.keys(change).length > 0 ? change : undefined
    }
    default:
      return undefined
  }
}

/**
 * Combines a day with a time such as "09:30". Returns undefined if the result is invalid, in the past or too far in the
 * future.
 */
export function pickedTime(day: Date, time: string, now: number, maxMs: number): number | undefined {
  const [, hours, minutes] = /^\s*(\d+)\s*:\s*(\d+)\s*$/.exec(time) ?? []
  if (hours === undefined) return undefined
  const at = new Date(day.getFullYear(), day.getMonth(), day.getDate(), Number(hours), Number(minutes)).getTime()
  return at > now && at <= now + maxMs ? at : undefined
}

const unitsOf = (seconds: number): [value: number, unit: 'day' | 'hour' | 'minute'] => {
  if (seconds % 86_400 === 0) return [seconds / 86_400, 'day']
  return seconds % 3600 === 0 ? [seconds / 3600, 'hour'] : [Math.round(seconds / 60), 'minute']
}

/** Formats an interval, for example as "15 min". */
export function intervalLabel(locale: string, seconds: number): string {
  const [value, unit] = unitsOf(seconds)
  return new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'short' }).format(value)
}

/** Formats the time from now, for example as "in 3 hr." */
export function inLabel(locale: string, milliseconds: number): string {
  const [value, unit] = unitsOf(milliseconds / 1000)
  return new Intl.RelativeTimeFormat(locale, { style: 'short' }).format(value, unit)
}
