/** A repeating time: five fields, each with the values that it allows, in a time zone. */
export interface Schedule {
  minutes: Set<number>
  hours: Set<number>
  days: Set<number>
  months: Set<number>
  weekdays: Set<number>
  /** With both kinds of days limited, one of them is enough. */
  anyDay: boolean
  zone: string
}

const named = (names: string, first: number) => new Map(names.split(' ').map((name, index) => [name, index + first]))
const fields: { name: string; from: number; to: number; names?: Map<string, number> }[] = [
  { name: 'minute', from: 0, to: 59 },
  { name: 'hour', from: 0, to: 23 },
  { name: 'day of the month', from: 1, to: 31 },
  { name: 'month', from: 1, to: 12, names: named('jan feb mar apr may jun jul aug sep oct nov dec', 1) },
  { name: 'day of the week', from: 0, to: 6, names: named('sun mon tue wed thu fri sat', 0) },
]

/** A schedule that cannot be read. Its message says which part of it; clients know the code of a wrong zone. */
export class UnreadableSchedule extends Error {}

const isWhole = (text: string) => text === '*' || text === '?'

function readField(text: string, { name, from, to, names }: (typeof fields)[number]): Set<number> {
  const fail = () => new UnreadableSchedule(`The ${name} "${text}" is not understood.`)
  const valueOf = (part: string) => {
    const value = names?.get(part.toLowerCase()) ?? (/^\d+$/.test(part) ? Number(part) : NaN)
    if (!(value >= from && value <= to)) throw fail()
    return value
  }
  const values = new Set<number>()
  for (const part of text.split(',').filter(Boolean)) {
    const [range = '', step = '1', ...rest] = part.split('/')
    if (rest.length > 0 || !/^[1-9]\d*$/.test(step)) throw fail()
    const [first = '', last, ...more] = range.split('-')
    if (more.length > 0) throw fail()
    const start = isWhole(range) ? from : valueOf(first)
    const end = isWhole(range) || (last === undefined && part.includes('/')) ? to : valueOf(last ?? first)
    if (end < start) throw fail()
    for (let value = start; value <= end; value += Number(step)) values.add(value)
  }
  if (values.size === 0) throw fail()
  return values
}

/** Reads "0 9 * * 1-5", which may begin with its time zone: "TZ=Europe/Oslo 0 9 * * 1-5". */
export function readSchedule(expression: string, timezone = 'UTC'): Schedule {
  const [, prefixed, rest = expression] = /^(?:CRON_)?TZ=([^ ]*) (.*)$/s.exec(expression) ?? []
  const zone = (prefixed ?? timezone) || 'UTC'
  try {
    formatOf(zone)
  } catch {
    throw new UnreadableSchedule('invalid_timezone')
  }
  const parts = rest.trim().split(/\s+/)
  if (parts.length !== fields.length || parts[0] === '')
    throw new UnreadableSchedule('A schedule has five parts: minute, hour, day of the month, month, day of the week.')
  const [minutes, hours, days, months, weekdays] = parts.map((part, index) => readField(part, fields[index]!)) as [
    Set<number>,
    Set<number>,
    Set<number>,
    Set<number>,
    Set<number>,
  ]
  return { minutes, hours, days, months, weekdays, anyDay: !isWhole(parts[2]!) && !isWhole(parts[4]!), zone }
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

/** The wall clock of a zone, written as if it were UTC. */
function wallClock(time: number, zone: string): number {
  const part = Object.fromEntries(
    formatOf(zone)
      .formatToParts(time)
      .map(({ type, value }) => [type, Number(value)]),
  )
  return Date.UTC(part['year']!, part['month']! - 1, part['day'], part['hour'], part['minute'], part['second'])
}

/** The moment at which the zone's clocks show this time. None in the hour that a change to summer time leaves out. */
function momentOf(wall: number, zone: string): number | undefined {
  let time = wall - (wallClock(wall, zone) - wall)
  time -= wallClock(time, zone) - wall
  return wallClock(time, zone) === wall ? time : undefined
}

const day = 86_400_000
const furthest = 5 * 366 * day

/** The next moments after this one, at most so many. Empty for a day that never comes, such as the 30th of February. */
export function nextRuns(schedule: Schedule, after: string, count = 1): string[] {
  const { minutes, hours, days, months, weekdays, anyDay, zone } = schedule
  const start = Date.parse(after)
  const today = Math.floor(wallClock(start, zone) / day) * day
  const found: string[] = []
  for (let date = today; date < today + furthest && found.length < count; date += day) {
    const on = new Date(date)
    const [isDay, isWeekday] = [days.has(on.getUTCDate()), weekdays.has(on.getUTCDay())]
    if (!months.has(on.getUTCMonth() + 1) || !(anyDay ? isDay || isWeekday : isDay && isWeekday)) continue
    for (const hour of hours)
      for (const minute of minutes) {
        const time = momentOf(date + (hour * 60 + minute) * 60_000, zone)
        if (time !== undefined && time > start && found.length < count) found.push(new Date(time).toISOString())
      }
  }
  return found
}
