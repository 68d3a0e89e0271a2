/**
 * Parses one field of a cron expression by the rules of the server's parser. It must neither reject a schedule that the
 * server accepts, nor convert one that it rejects into a valid one.
 */

/** The valid range of a field, and names for its numbers. */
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
/** Sunday is 0. The server doesn't accept 7. */
export const DOW: FieldBounds = { min: 0, max: 6, names: DOW_NAMES }

/** One element of a comma-separated field. */
export interface RangePart {
  lo: number
  hi: number
  step: number
  wildcard: boolean
  /** Whether the element has a step, even "/1". */
  stepped: boolean
  /** Whether the element has both a start and an end. */
  explicitRange: boolean
}

export function fieldValue(text: string, { min, max, names = {} }: FieldBounds): number | null {
  const name = text.toUpperCase()
  if (Object.hasOwn(names, name)) return names[name]!
  const value = /^\d+$/.test(text) ? Number(text) : NaN
  return value >= min && value <= max ? value : null
}

/** Parses "*", "5", "9-17" or any of them with "/step". Null for anything that the server would reject. */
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

/** The server treats a range as a wildcard if its start is one, so "?", "*-19" and "?-5" all mean "*". */
export function normalizeRange(element: string): string {
  const [range = ''] = element.split('/', 1)
  const [low = ''] = range.split('-', 1)
  return low === '*' || low === '?' ? `*${element.slice(range.length)}` : element
}

const plainNumber = (digits: string): string => {
  const value = Number(digits)
  return Number.isSafeInteger(value) ? String(value) : digits
}

/**
 * Converts notations that only the server's parser accepts to the syntax of `parseRangePart`: "1-5,", "?", "009" and
 * "+9".
 */
export const normalizeField = (field: string): string =>
  field
    .split(',')
    .filter(Boolean)
    .map((element) => normalizeRange(element).replaceAll(/(?<=^|[-/])\+?\d+/g, plainNumber))
    .join(',')

/**
 * A list that contains an unrestricted wildcard matches everything: "1,*" becomes "*". A list with an invalid element
 * stays unchanged, so that the server rejects it.
 */
export function collapseWildcardList(field: string, bounds: FieldBounds): string {
  const parts = field.split(',').map((element) => parseRangePart(element, bounds))
  const isWildcard =
    parts.length > 1 && !parts.includes(null) && parts.some((part) => part?.wildcard && part.step === 1)
  return isWildcard ? '*' : field
}

/**
 * Simplifies elements that match a single value, such as "10-20/15" to "10". Set `rangeSlot` for hours, whose ranges
 * are shown as a daily window: "9-9" is then a window of one hour.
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

/** The value of a field that contains a single number. */
export const plainValue = fieldValue

/** The days in a day-of-week field, in ascending order. */
export function expandDow(field: string): number[] | null {
  const days = new Set<number>()
  for (const element of field.split(',')) {
    const part = parseRangePart(element, DOW)
    if (!part) return null
    for (let day = part.lo; day <= part.hi; day += part.step) days.add(day)
  }
  return [...days].toSorted((one, other) => one - other)
}

/** Groups ascending days into consecutive ranges. */
export function consecutiveRuns(days: readonly number[]): [lo: number, hi: number][] {
  const runs: [number, number][] = []
  for (const day of days) {
    const last = runs.at(-1)
    if (last && day === last[1] + 1) last[1] = day
    else runs.push([day, day])
  }
  return runs
}

/**
 * Creates the day-of-week field for the selected days. Without any day the schedule would never run, so Monday is used.
 */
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

/** The interval of a minute field that repeats from the start of each hour. */
export function parseMinuteInterval(field: string): number | null {
  const part = parseRangePart(field, MINUTE)
  if (!part || part.explicitRange || part.step > MINUTE.max || part.lo !== MINUTE.min) return null
  return part.wildcard || part.stepped ? part.step : null
}
