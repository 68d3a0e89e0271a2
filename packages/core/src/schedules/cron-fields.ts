/**
 * One field of a cron expression, read by the rules of the server's own parser. Two mistakes would hurt: calling a schedule unreadable that
 * the server runs, and turning one that it rejects into one that it accepts.
 */

/** What a field may hold, and the names that stand for its numbers. */
export interface FieldBounds {
  min: number
  max: number
  names?: Readonly<Record<string, number>>
}

const named = (names: string, first: number): Record<string, number> =>
  Object.fromEntries(names.split(' ').map((name, index) => [name, index + first]))

export const MONTH_NAMES = named('JAN FEB MAR APR MAY JUN JUL AUG SEP OCT NOV DEC', 1)
export const DOW_NAMES = named('SUN MON TUE WED THU FRI SAT', 0)

export const MINUTE: FieldBounds = { min: 0, max: 59 }
export const HOUR: FieldBounds = { min: 0, max: 23 }
export const DOM: FieldBounds = { min: 1, max: 31 }
export const MONTH: FieldBounds = { min: 1, max: 12, names: MONTH_NAMES }
/** Sunday is 0. The server doesn't know 7. */
export const DOW: FieldBounds = { min: 0, max: 6, names: DOW_NAMES }

/** One element of a field's list. */
export interface RangePart {
  lo: number
  hi: number
  step: number
  wildcard: boolean
  /** Whether a step was written, even "/1". */
  stepped: boolean
  /** Whether both ends were written. */
  explicitRange: boolean
}

export function fieldValue(text: string, { min, max, names = {} }: FieldBounds): number | null {
  const name = text.toUpperCase()
  if (Object.hasOwn(names, name)) return names[name]!
  const value = /^\d+$/.test(text) ? Number(text) : NaN
  return value >= min && value <= max ? value : null
}

/** Reads "*", "5", "9-17" or any of them with a "/step". Null for whatever the server would reject. */
export function parseRangePart(element: string, bounds: FieldBounds): RangePart | null {
  const [range = '', stepText, ...moreSteps] = element.split('/')
  const stepped = stepText !== undefined
  const step = stepped ? (/^\d+$/.test(stepText) ? Number(stepText) : 0) : 1
  if (moreSteps.length > 0 || step < 1 || !Number.isSafeInteger(step)) return null
  if (range === '*') return { lo: bounds.min, hi: bounds.max, step, wildcard: true, stepped, explicitRange: false }

  const [low = '', high, ...moreEnds] = range.split('-')
  const lo = fieldValue(low, bounds)
  const openEnd = stepped ? bounds.max : lo
  const hi = high === undefined ? openEnd : fieldValue(high, bounds)
  if (moreEnds.length > 0 || lo === null || hi === null || hi < lo) return null
  return { lo, hi, step, wildcard: false, stepped, explicitRange: high !== undefined }
}

/** The server takes a range for a wildcard by its low end alone, so "?", "*-19" and "?-5" are all "*". */
export function normalizeRange(element: string): string {
  const [range = ''] = element.split('/', 1)
  const [low = ''] = range.split('-', 1)
  return low === '*' || low === '?' ? `*${element.slice(range.length)}` : element
}

const plainNumber = (digits: string): string => {
  const value = Number(digits)
  return Number.isSafeInteger(value) ? String(value) : digits
}

/** Brings the spellings that only the server's parser accepts into the grammar of `parseRangePart`: "1-5,", "?", "009" and "+9". */
export const normalizeField = (field: string): string =>
  field
    .split(',')
    .filter(Boolean)
    .map((element) => normalizeRange(element).replaceAll(/(?<=^|[-/])\+?\d+/g, plainNumber))
    .join(',')

/** A list with an unrestricted wildcard allows everything: "1,*" is "*". A list with an unreadable element stays, for the server to reject. */
export function collapseWildcardList(field: string, bounds: FieldBounds): string {
  const parts = field.split(',').map((element) => parseRangePart(element, bounds))
  const isWildcard =
    parts.length > 1 && !parts.includes(null) && parts.some((part) => part?.wildcard && part.step === 1)
  return isWildcard ? '*' : field
}

/**
 * Writes elements that allow a single value as that value, such as "10-20/15" as "10". `rangeSlot` is for hours, whose ranges the
 * editor shows as a daily window: there "9-9" is a window of one hour.
 */
export const collapseDegenerateRange = (field: string, bounds: FieldBounds, rangeSlot: boolean): string =>
  field
    .split(',')
    .map((element) => {
      const part = parseRangePart(element, bounds)
      if (!part || part.step <= part.hi - part.lo) return element
      const isWindow = rangeSlot && (!part.stepped || (part.explicitRange && part.step <= HOUR.max))
      return isWindow ? element : String(part.lo)
    })
    .join(',')

/** The one value of a field that holds nothing else. */
export const plainValue = fieldValue

/** The days of a day-of-week field, in ascending order. */
export function expandDow(field: string): number[] | null {
  const days = new Set<number>()
  for (const element of field.split(',')) {
    const part = parseRangePart(element, DOW)
    if (!part) return null
    for (let day = part.lo; day <= part.hi; day += part.step) days.add(day)
  }
  return [...days].toSorted((one, other) => one - other)
}

/** Splits ascending days into runs of neighbours, each as its first and last day. */
export function consecutiveRuns(days: readonly number[]): [lo: number, hi: number][] {
  const runs: [number, number][] = []
  for (const day of days) {
    const last = runs.at(-1)
    if (last && day === last[1] + 1) last[1] = day
    else runs.push([day, day])
  }
  return runs
}

/** A schedule on no day would never start, so it falls back to Monday. */
export const dowFieldFromDays = (days: readonly number[]): string =>
  consecutiveRuns(days)
    .map(([lo, hi]) => (lo === hi ? String(lo) : `${lo}-${hi}`))
    .join(',') || '1'

export interface HourPattern {
  interval: number
  /** Null for the whole day. */
  range: { lo: number; hi: number } | null
}

export function parseHourPattern(field: string): HourPattern | null {
  const part = parseRangePart(field, HOUR)
  if (!part || part.step > HOUR.max) return null
  const { lo, hi, step } = part
  return { interval: step, range: lo === HOUR.min && hi === HOUR.max ? null : { lo, hi } }
}

/** The interval of a minute field that repeats from the full hour on. */
export function parseMinuteInterval(field: string): number | null {
  const part = parseRangePart(field, MINUTE)
  if (!part || part.explicitRange || part.step > MINUTE.max || part.lo !== MINUTE.min) return null
  return part.wildcard || part.stepped ? part.step : null
}
