import {
  DOM,
  DOW,
  type FieldBounds,
  HOUR,
  MINUTE,
  MONTH,
  normalizeField,
  parseRangePart,
} from '@quorvel/core/schedules/cron-fields.ts'

/** The values that a field allows, in ascending order. */
interface AllowedValues {
  values: number[]
  /** The field is "*" and allows every value. */
  isOpen: boolean
}

/** A recurring time in a time zone. */
export interface Schedule {
  minutes: number[]
  hours: number[]
  days: AllowedValues
  months: number[]
  weekdays: AllowedValues
  zone: string
}

const fields: { name: string; bounds: FieldBounds }[] = [
  { name: 'minute', bounds: MINUTE },
  { name: 'hour', bounds: HOUR },
  { name: 'day of the month', bounds: DOM },
  { name: 'month', bounds: MONTH },
  { name: 'day of the week', bounds: DOW },
]

/** Thrown for an invalid schedule, with a message about the faulty part. Clients check the error code of an invalid time zone. */
export class UnreadableSchedule extends Error {}

function readField(text: string, { name, bounds }: (typeof fields)[number]): AllowedValues {
  const values = new Set<number>()
  let isOpen = false
  for (const element of normalizeField(text).split(',')) {
    const part = parseRangePart(element, bounds)
    if (!part) throw new UnreadableSchedule(`The ${name} "${text}" is not understood.`)
    for (let value = part.lo; value <= part.hi; value += part.step) values.add(value)
    isOpen ||= part.wildcard && part.step === 1
  }
  return { values: [...values].toSorted((one, other) => one - other), isOpen }
}

/** "Local" means this server's time zone. UTC offsets are rejected, although `Intl` accepts them. */
function readZone(name: string): string {
  const zone = name === 'Local' ? Intl.DateTimeFormat().resolvedOptions().timeZone : name || 'UTC'
  try {
    if (/^[+-]/.test(zone)) throw new RangeError(zone)
    formatOf(zone)
    return zone
  } catch {
    throw new UnreadableSchedule('invalid_timezone')
  }
}

/** Parses a cron expression such as "0 9 * * 1-5". It can start with a time zone: "TZ=Europe/Oslo 0 9 * * 1-5". */
export function readSchedule(expression: string, timezone = 'UTC'): Schedule {
  const [, prefixed, rest = expression] = /^(?:CRON_)?TZ=([^ ]*) (.*)$/s.exec(expression) ?? []
  const zone = readZone(prefixed ?? timezone)
  const parts = rest.trim().split(/\s+/)
  if (parts.length !== fields.length || parts[0] === '')
    throw new UnreadableSchedule('A schedule has five parts: minute, hour, day of the month, month, day of the week.')
  const [minutes, hours, days, months, weekdays] = parts.map((part, index) => readField(part, fields[index]!)) as [
    AllowedValues,
    AllowedValues,
    AllowedValues,
    AllowedValues,
    AllowedValues,
  ]
  return { minutes: minutes.values, hours: hours.values, days, months: months.values, weekdays, zone }
}

const formats = new Map<string, Intl.DateTimeFormat>()
function formatOf(timeZone: string): Intl.DateTimeFormat {
  const held = formats.get(timeZone)
  if (held) return held
  const date = { year: 'numeric', month: 'numeric', day: 'numeric' } as const
  const time = { hour: 'numeric', minute: 'numeric', second: 'numeric' } as const
  const format = new Intl.DateTimeFormat('en-US', { timeZone, hourCycle: 'h23', ...date, ...time })
  formats.set(timeZone, format)
  return format
}

/** Returns the local time of a time zone as if it were UTC. */
function wallClock(time: number, zone: string): number {
  const part = Object.fromEntries(
    formatOf(zone)
      .formatToParts(time)
      .map(({ type, value }) => [type, Number(value)]),
  )
  return Date.UTC(part['year']!, part['month']! - 1, part['day'], part['hour'], part['minute'], part['second'])
}

/** Converts a local time back. Returns undefined in the hour that is skipped when daylight saving time starts. */
function momentOf(wall: number, zone: string): number | undefined {
  let time = wall - (wallClock(wall, zone) - wall)
  time -= wallClock(time, zone) - wall
  return wallClock(time, zone) === wall ? time : undefined
}

const day = 86_400_000
const furthest = 5 * 366 * day

/** Returns the next times after `after`. Empty if there are none, for example for February 30. */
export function nextRuns(schedule: Schedule, after: string, count = 1): string[] {
  const { minutes, hours, days, months, weekdays, zone } = schedule
  // If both kinds of days are limited, it is enough that one matches.
  const needsBoth = days.isOpen || weekdays.isOpen
  const start = Date.parse(after)
  const today = Math.floor(wallClock(start, zone) / day) * day
  const found: string[] = []
  for (let date = today; date < today + furthest && found.length < count; date += day) {
    const on = new Date(date)
    const [isDay, isWeekday] = [days.values.includes(on.getUTCDate()), weekdays.values.includes(on.getUTCDay())]
    const isMeant = needsBoth ? isDay && isWeekday : isDay || isWeekday
    if (!isMeant || !months.includes(on.getUTCMonth() + 1)) continue
    for (const hour of hours)
      for (const minute of minutes) {
        const time = momentOf(date + (hour * 60 + minute) * 60_000, zone)
        if (time !== undefined && time > start && found.length < count) found.push(new Date(time).toISOString())
      }
  }
  return found
}
