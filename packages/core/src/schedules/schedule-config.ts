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

/** Two times "HH:MM". It never crosses midnight. */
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
  /** The minute of each hour at which it starts. With the unit `minutes` it is only kept for a switch back to `hours`. */
  minute: number
  /** Null for the whole day. */
  window: ScheduleWindow | null
}

export type ScheduleTime = AtTime | EveryTime

export type ScheduleDays =
  | { kind: 'every' }
  /** Ascending, each day once. Sunday is 0. */
  | { kind: 'weekly'; daysOfWeek: number[] }
  | { kind: 'monthly'; dayOfMonth: number }

/** A schedule as the editor's controls show it. */
export interface ScheduleConfig {
  time: ScheduleTime
  days: ScheduleDays
  timezone: string
  /** A cron text that the controls can't show, sent back unchanged. `time` and `days` then mean nothing. */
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
 * Splits a leading "TZ=Europe/Berlin " off, by the server's rules: exact case, no space before it, and a single one. Null also for a
 * zone that this page doesn't know; the text then has to stay as it is.
 */
export function extractTimezonePrefix(expr: string): { timezone: string; rest: string } | null {
  const end = expr.indexOf(' ')
  if (!hasTimezonePrefix(expr) || end === -1) return null
  const rest = expr.slice(end + 1).trim()
  const timezone = canonicalPickerZone(expr.slice(expr.indexOf('=') + 1, end) || 'UTC')
  return rest === '' || hasTimezonePrefix(rest) || timezone === null ? null : { timezone, rest }
}

const twoDigits = (value: number): string => String(value).padStart(2, '0')
const timeText = (hour: number, minute: number): string => `${twoDigits(hour)}:${twoDigits(minute)}`

/** The hour and the minute of "HH:MM". */
export function timeParts(text: string): [hour: number, minute: number] {
  const [hour, minute] = text.split(':').map((part) => Number(part) || 0)
  return [hour ?? 0, minute ?? 0]
}

/** Null for times that the editor has no controls for. */
export function parseTimeFields(minuteField: string, hourField: string): ScheduleTime | null {
  const minute = plainValue(minuteField, MINUTE)
  const hour = plainValue(hourField, HOUR)
  if (minute !== null && hour !== null) return { kind: 'at', time: timeText(hour, minute) }

  const hours = parseHourPattern(hourField)
  if (!hours) return null
  const { range } = hours
  if (minute !== null) {
    const window = range && { from: timeText(range.lo, minute), to: timeText(range.hi, minute) }
    return { kind: 'every', unit: 'hours', interval: hours.interval, minute, window }
  }

  const interval = parseMinuteInterval(minuteField)
  const isSingleHour = range !== null && hours.interval > range.hi - range.lo
  if (interval === null || (hours.interval > 1 && !isSingleHour)) return null
  const window = range && { from: timeText(range.lo, 0), to: timeText(isSingleHour ? range.lo : range.hi, 59) }
  return { kind: 'every', unit: 'minutes', interval, minute: 0, window }
}

function parseDays(domField: string, dowField: string): ScheduleDays | null {
  if (domField === '*') {
    if (dowField === '*') return { kind: 'every' }
    const daysOfWeek = expandDow(dowField)
    return daysOfWeek && { kind: 'weekly', daysOfWeek }
  }
  // With both kinds of days limited the server starts on either, which the controls can't show.
  const dayOfMonth = dowField === '*' ? plainValue(domField, DOM) : null
  return dayOfMonth === null ? null : { kind: 'monthly', dayOfMonth }
}

/** Reads a stored or typed cron expression. `timezone` counts unless the expression names its own. */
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

/** The five fields without a time zone, as the editor's cron box shows them. */
export function cronFields({ time, days, raw }: ScheduleConfig): string {
  if (raw !== null) return raw
  const dom = days.kind === 'monthly' ? String(days.dayOfMonth) : '*'
  const dow = days.kind === 'weekly' ? dowFieldFromDays(days.daysOfWeek) : '*'
  return [...timeFields(time), dom, '*', dow].join(' ')
}

/** The expression as the server stores it. Its time zone stands in front, since the server goes by that one. */
export function toCron(config: ScheduleConfig): string {
  const fields = cronFields(config)
  const { timezone } = config
  // The server reads a second prefix as a field, and none after a space.
  const isFinal = fields === '' || hasTimezonePrefix(fields) || fields !== fields.trim()
  return isFinal || timezone === '' || timezone.includes(' ') ? fields : `TZ=${timezone} ${fields}`
}
