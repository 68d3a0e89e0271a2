import { clockTime } from '../lib/two-digits.ts'
import {
  collapseDegenerateRange,
  collapseWildcardList,
  DOM,
  DOW,
  dowFieldFromDays,
  expandDow,
  HOUR,
  MINUTE,
  MONTH,
  normalizeField,
  parseHourPattern,
  parseMinuteInterval,
  plainValue,
} from './cron-fields.ts'
import { canonicalPickerZone } from './time-zones.ts'

/** Two times "HH:MM" on the same day. */
export interface ScheduleWindow {
  from: string
  to: string
}

export interface AtTime {
  kind: 'at'
  /** "HH:MM" on the 24-hour clock. */
  time: string
}

export interface EveryTime {
  kind: 'every'
  unit: 'hours' | 'minutes'
  interval: number
  /**
   * The minute of each hour at which the schedule runs. With the unit `minutes` it is unused, and only kept in case the
   * unit is changed back to `hours`.
   */
  minute: number
  /** Null for the whole day. */
  window: ScheduleWindow | null
}

export type ScheduleTime = AtTime | EveryTime

export type ScheduleDays =
  | { kind: 'every' }
  /** In ascending order without duplicates. Sunday is 0. */
  | { kind: 'weekly'; daysOfWeek: number[] }
  | { kind: 'monthly'; dayOfMonth: number }

/** A schedule in the form of the editor's controls. */
export interface ScheduleConfig {
  time: ScheduleTime
  days: ScheduleDays
  timezone: string
  /** A cron expression that the controls can't represent. It is saved unchanged, and `time` and `days` are ignored. */
  raw: string | null
}

export const getDefaultScheduleConfig = (timezone: string): ScheduleConfig => ({
  time: { kind: 'at', time: '09:00' },
  days: { kind: 'every' },
  timezone,
  raw: null,
})

export const hasTimezonePrefix = (text: string): boolean => text.startsWith('TZ=') || text.startsWith('CRON_TZ=')

/**
 * Splits off a leading "TZ=Europe/Berlin " by the server's rules: case-sensitive, without a space before it, and only
 * one. Also null for a time zone that the browser doesn't support. The expression must then stay unchanged.
 */
export function extractTimezonePrefix(expr: string): { timezone: string; rest: string } | null {
  const end = expr.indexOf(' ')
  if (!hasTimezonePrefix(expr) || end === -1) return null
  const rest = expr.slice(end + 1).trim()
  const timezone = canonicalPickerZone(expr.slice(expr.indexOf('=') + 1, end) || 'UTC')
  return rest === '' || hasTimezonePrefix(rest) || timezone === null ? null : { timezone, rest }
}

/** Parses the hour and minute of "HH:MM". */
export function timeParts(text: string): [hour: number, minute: number] {
  const [hour, minute] = text.split(':').map((part) => Number(part) || 0)
  return [hour ?? 0, minute ?? 0]
}

/**
 * Converts the minute and hour fields of a cron expression to the editor's controls. Null if the controls can't
 * represent them.
 */
export function parseTimeFields(minuteField: string, hourField: string): ScheduleTime | null {
  const minute = plainValue(minuteField, MINUTE)
  const hour = plainValue(hourField, HOUR)
  if (minute !== null && hour !== null) return { kind: 'at', time: clockTime(hour, minute) }

  const hours = parseHourPattern(hourField)
  if (!hours) return null
  const { range } = hours
  if (minute !== null) {
    const window = range && { from: clockTime(range.lo, minute), to: clockTime(range.hi, minute) }
    return { kind: 'every', unit: 'hours', interval: hours.interval, minute, window }
  }

  const interval = parseMinuteInterval(minuteField)
  const isSingleHour = range !== null && hours.interval > range.hi - range.lo
  if (interval === null || (hours.interval > 1 && !isSingleHour)) return null
  const window = range && { from: clockTime(range.lo, 0), to: clockTime(isSingleHour ? range.lo : range.hi, 59) }
  return { kind: 'every', unit: 'minutes', interval, minute: 0, window }
}

function parseDays(domField: string, dowField: string): ScheduleDays | null {
  if (domField === '*') {
    if (dowField === '*') return { kind: 'every' }
    const daysOfWeek = expandDow(dowField)
    return daysOfWeek && { kind: 'weekly', daysOfWeek }
  }
  // If both kinds of days are restricted, the server runs the schedule on days that match either. The controls can't
  // represent that.
  const dayOfMonth = dowField === '*' ? plainValue(domField, DOM) : null
  return dayOfMonth === null ? null : { kind: 'monthly', dayOfMonth }
}

/** Parses a stored or typed cron expression. `timezone` is used unless the expression has its own. */
export function parseCron(expr: string, timezone: string): ScheduleConfig {
  const prefixed = extractTimezonePrefix(expr)
  const body = prefixed ? prefixed.rest : expr
  const base = getDefaultScheduleConfig(prefixed ? prefixed.timezone : timezone)
  const advanced = { ...base, raw: body }

  const fields = body.trim().split(/\s+/).map(normalizeField)
  if (fields.length !== 5) return advanced
  const [minute, hour, dom, month, dow] = [MINUTE, HOUR, DOM, MONTH, DOW].map((bounds, index) =>
    collapseWildcardList(fields[index]!, bounds),
  ) as [string, string, string, string, string]
  const time = parseTimeFields(
    collapseDegenerateRange(minute, MINUTE, false),
    collapseDegenerateRange(hour, HOUR, true),
  )
  const days = parseDays(collapseDegenerateRange(dom, DOM, false), dow)
  return month === '*' && time && days ? { ...base, time, days } : advanced
}

function timeFields(time: ScheduleTime): [minute: string, hour: string] {
  if (time.kind === 'at') {
    const [hour, minute] = timeParts(time.time)
    return [String(minute), String(hour)]
  }
  const { unit, interval, window } = time
  const [from, fromMinute] = timeParts(window?.from ?? '')
  const [to] = timeParts(window?.to ?? '')
  const everyInterval = interval === 1 ? '*' : `*/${interval}`
  if (unit === 'minutes') return [everyInterval, !window ? '*' : from === to ? String(from) : `${from}-${to}`]
  if (!window) return [String(time.minute), everyInterval]
  return [String(fromMinute), `${from}-${to}${interval === 1 ? '' : `/${interval}`}`]
}

/** The five cron fields without a time zone, for the editor's text field. */
export function cronFields({ time, days, raw }: ScheduleConfig): string {
  if (raw !== null) return raw
  const dom = days.kind === 'monthly' ? String(days.dayOfMonth) : '*'
  const dow = days.kind === 'weekly' ? dowFieldFromDays(days.daysOfWeek) : '*'
  return [...timeFields(time), dom, '*', dow].join(' ')
}

/** The expression in the server's format. It starts with the time zone, because the server only uses that one. */
export function toCron(config: ScheduleConfig): string {
  const fields = cronFields(config)
  const { timezone } = config
  // The server would parse a second prefix as a field, and doesn't recognise a prefix after a space.
  const isFinal = fields === '' || hasTimezonePrefix(fields) || fields !== fields.trim()
  return isFinal || timezone === '' || timezone.includes(' ') ? fields : `TZ=${timezone} ${fields}`
}
