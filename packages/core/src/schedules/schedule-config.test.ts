/*
 * Checks how `parseCron` turns an expression into a config and how `toCron` writes it back. The
 * expressions fall into three groups: those that the controls can show, with `raw` null; those
 * kept in `raw` and written with a zone in front; and those returned exactly as they came, without
 * an added zone. Small builders for times and days keep the tables short.
 */
import { describe, expect, it } from 'vitest'
import {
  cronFields,
  getDefaultScheduleConfig,
  parseCron,
  toCron,
  type EveryTime,
  type ScheduleConfig,
  type ScheduleDays,
} from './schedule-config.ts'

const at = (time: string) => ({ kind: 'at', time }) as const
/**
 * `window` is given as "from-to", and null means the whole day. The empty defaults only matter to
 * the types when there is nothing to split.
 */
const every = (interval: number, unit: EveryTime['unit'], window: string | null = null, minute = 0): EveryTime => {
  const [from = '', to = ''] = window?.split('-') ?? []
  return { kind: 'every', unit, interval, minute, window: window === null ? null : { from, to } }
}
const daily: ScheduleDays = { kind: 'every' }
const weekly = (...daysOfWeek: number[]): ScheduleDays => ({ kind: 'weekly', daysOfWeek })
const workdays = weekly(1, 2, 3, 4, 5)
const monthly = (dayOfMonth: number): ScheduleDays => ({ kind: 'monthly', dayOfMonth })

describe('a schedule that the controls can show', () => {
  it.each([
    ['0 9 * * *', at('09:00'), daily, '0 9 * * *'],
    ['  0   9 * *\t* ', at('09:00'), daily, '0 9 * * *'],
    ['30 8 * * 1-5', at('08:30'), workdays, '30 8 * * 1-5'],
    ['0 9 * * MON,wed,Fri', at('09:00'), weekly(1, 3, 5), '0 9 * * 1,3,5'],
    ['0 9 ? * MON-FRI', at('09:00'), workdays, '0 9 * * 1-5'],
    ['0 9 * * 1-5,', at('09:00'), workdays, '0 9 * * 1-5'],
    ['0 9 * * */2', at('09:00'), weekly(0, 2, 4, 6), '0 9 * * 0,2,4,6'],
    ['0 9 * * */100', at('09:00'), weekly(0), '0 9 * * 0'],
    ['0 9 * * 1,*/2', at('09:00'), weekly(0, 1, 2, 4, 6), '0 9 * * 0-2,4,6'],
    ['0 9 * * 0-6', at('09:00'), weekly(0, 1, 2, 3, 4, 5, 6), '0 9 * * 0-6'],
    ['0 9 * * *,1', at('09:00'), daily, '0 9 * * *'],
    ['0 9 1,* * 1', at('09:00'), weekly(1), '0 9 * * 1'],
    ['0 9 15 * *', at('09:00'), monthly(15), '0 9 15 * *'],
    ['0 9 */40 * *', at('09:00'), monthly(1), '0 9 1 * *'],
    ['009 +9 * * *', at('09:09'), daily, '9 9 * * *'],
    ['10-20/30 9 * * *', at('09:10'), daily, '10 9 * * *'],
    ['0 */24 * * *', at('00:00'), daily, '0 0 * * *'],
    ['0 9-9/30 * * *', at('09:00'), daily, '0 9 * * *'],
    ['15 */2 * * *', every(2, 'hours', null, 15), daily, '15 */2 * * *'],
    ['0 0-23/2 * * *', every(2, 'hours'), daily, '0 */2 * * *'],
    ['0 *-19/2 * * *', every(2, 'hours'), daily, '0 */2 * * *'],
    ['0 9-17 * * 1-5', every(1, 'hours', '09:00-17:00'), workdays, '0 9-17 * * 1-5'],
    ['30 9-21/3 * * *', every(3, 'hours', '09:30-21:30', 30), daily, '30 9-21/3 * * *'],
    ['0 9/2 * * *', every(2, 'hours', '09:00-23:00'), daily, '0 9-23/2 * * *'],
    ['0 9-9 * * *', every(1, 'hours', '09:00-09:00'), daily, '0 9-9 * * *'],
    ['*/65 * * * *', every(1, 'hours'), daily, '0 * * * *'],
    ['*/15 * * * *', every(15, 'minutes'), daily, '*/15 * * * *'],
    ['0/5 * * * *', every(5, 'minutes'), daily, '*/5 * * * *'],
    ['?/2 * * * *', every(2, 'minutes'), daily, '*/2 * * * *'],
    ['*/15 9-17 * * *', every(15, 'minutes', '09:00-17:59'), daily, '*/15 9-17 * * *'],
    ['*/15 9-9 * * *', every(15, 'minutes', '09:00-09:59'), daily, '*/15 9 * * *'],
    ['*/15 9-17/20 * * *', every(15, 'minutes', '09:00-09:59'), daily, '*/15 9 * * *'],
    ['0,* 9 * * *', every(1, 'minutes', '09:00-09:59'), daily, '* 9 * * *'],
  ])('reads "%s" and writes it in its plainest form', (expr, time, days, fields) => {
    const config = parseCron(expr, 'UTC')
    expect(config).toEqual({ time, days, timezone: 'UTC', raw: null })
    // The written form can differ from the input, as with `0 9/2`, which becomes `0 9-23/2`, but
    // it always names the zone.
    expect(toCron(config)).toBe(`TZ=UTC ${fields}`)
    // The other fallback zone shows that the prefix wins, and equality shows that the plain form
    // loses nothing.
    expect(parseCron(toCron(config), 'Asia/Tokyo')).toEqual(config)
  })

  it('starts on Mondays when no day is chosen', () => {
    // `cronFields` returns the five fields alone, without the zone that `toCron` puts in front.
    expect(cronFields({ ...getDefaultScheduleConfig('UTC'), days: weekly() })).toBe('0 9 * * 1')
  })
})

it.each([
  ['an hour list', '0 9,17 * * *'],
  ['a minute list', '0,30 9 * * *'],
  ['steps of minutes and hours', '*/5 */2 * * *'],
  ['an offset of minutes', '15/5 * * * *'],
  ['a range of minutes', '0-59/5 * * * *'],
  ['both kinds of days', '0 9 1 * 1'],
  ['a month', '0 9 * 1 *'],
  ['a step of months', '0 9 * */1 *'],
  ['a seventh weekday', '0 9 * * 7'],
  ['an hour that no day has', '0 24 * * *'],
  ['a range that wraps', '0 9 * * 5-1'],
  ['a wildcard at the wrong end', '0 9-? * * *'],
  ['an unreadable element beside a wildcard', '0 9 * * *,abc'],
  ['a plus sign inside a number', '1+9 9 * * *'],
  ['a step beyond all numbers', '0 */99999999999999999999 * * *'],
  ['an empty list', ', 9 * * *'],
  ['seconds', '0 0 9 * * *'],
  ['a descriptor', '@daily'],
  ['a prefix in lower case', 'tz=UTC 0 9 * * *'],
])('keeps %s as it is', (_what, expr) => {
  const config = parseCron(expr, 'Europe/Oslo')
  // `time` and `days` are mere defaults here and say nothing about the expression; `raw` alone
  // decides what is written.
  expect(config).toEqual({ ...getDefaultScheduleConfig('Europe/Oslo'), raw: expr })
  expect(toCron(config)).toBe(`TZ=Europe/Oslo ${expr}`)
})

describe('the time zone in an expression', () => {
  it.each([
    ['CRON_TZ=asia/tokyo 0 9 * * *', 'Asia/Tokyo', null, 'TZ=Asia/Tokyo 0 9 * * *'],
    ['TZ= 0 9 * * *', 'UTC', null, 'TZ=UTC 0 9 * * *'],
    ['TZ=Asia/Calcutta 0 9 * * *', 'Asia/Kolkata', null, 'TZ=Asia/Kolkata 0 9 * * *'],
    ['TZ=UTC  0 9,17 * * *', 'UTC', '0 9,17 * * *', 'TZ=UTC 0 9,17 * * *'],
  ])('rules over the one beside it: %s', (expr, timezone, raw, written) => {
    // The fallback zone loses to the prefix even when that is empty, which means UTC. Names are
    // brought to one spelling, so `asia/tokyo` gains its capitals and Calcutta becomes Kolkata. In
    // the raw case the prefix is cut off before the fields are stored, so it isn't written twice.
    const config = parseCron(expr, 'Europe/Oslo')
    expect(config).toMatchObject({ timezone, raw })
    expect(toCron(config)).toBe(written)
  })

  it.each([
    'TZ=Local 0 9 * * *',
    'TZ=+05:30 0 9 * * *',
    'TZ=UTC TZ=UTC 0 9 * * *',
    'TZ=UTC',
    'TZ=UTC ',
    'TZ=Asia/Tokyo\t0 9 * * *',
    '',
    ' 0 9,17 * * *',
    '0 9,17 * * * ',
  ])('leaves "%s" to the server', (expr) => {
    // The fallback zone is kept in the config but not written. An expression may already carry a
    // prefix that can't be used, such as an offset or a doubled one, and another in front would
    // change what the server gets. Blanks around a raw expression have the same effect, whereas
    // the simple `0 9 * * *` is read in spite of them.
    const config = parseCron(expr, 'Europe/Oslo')
    expect(config).toMatchObject({ timezone: 'Europe/Oslo', raw: expr })
    expect(toCron(config)).toBe(expr)
  })

  // A zone that is empty or isn't a real name gets no `TZ=` prefix, and the fields are written
  // alone.
  it.each(['', 'Europe/Oslo or so'])('leaves out the zone "%s"', (timezone) => {
    const config: ScheduleConfig = getDefaultScheduleConfig(timezone)
    expect(toCron(config)).toBe('0 9 * * *')
  })
})
