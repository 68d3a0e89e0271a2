import { cronFields, parseCron, toCron } from '@quorvel/core/schedules/schedule-config.ts'
import { CronExpressionParser } from 'cron-parser'
import { expect, it } from 'vitest'
import { nextRuns, readSchedule, UnreadableSchedule } from './cron.ts'

it.each([
  ['0 9 * * 1-5', 'UTC', '2026-11-13T10:00:00.000Z', ['2026-11-16T09:00:00.000Z', '2026-11-17T09:00:00.000Z']],
  ['TZ=Asia/Tokyo 0 9 * * *', 'UTC', '2026-11-13T10:00:00.000Z', ['2026-11-14T00:00:00.000Z']],
  ['*/20 8 * * MON,fri', 'UTC', '2026-11-13T08:20:00.000Z', ['2026-11-13T08:40:00.000Z', '2026-11-16T08:00:00.000Z']],
  // If both the day of the month and the weekday are limited, either can match: Friday the 13th, Sunday the 15th.
  ['0 0 15 * 5', 'UTC', '2026-11-12T10:00:00.000Z', ['2026-11-13T00:00:00.000Z', '2026-11-15T00:00:00.000Z']],
  // 02:30 doesn't exist on the day when daylight saving time starts.
  ['30 2 * * *', 'Europe/Oslo', '2027-03-27T12:00:00.000Z', ['2027-03-29T00:30:00.000Z']],
  ['0 9 28 3 *', 'Europe/Oslo', '2027-03-01T00:00:00.000Z', ['2027-03-28T07:00:00.000Z']],
  ['0 17,9 * * *', 'UTC', '2026-11-13T08:00:00.000Z', ['2026-11-13T09:00:00.000Z', '2026-11-13T17:00:00.000Z']],
  // A list of days that contains "*" is not a limit, so only the weekday counts.
  ['0 9 1,* * 1', 'UTC', '2026-11-13T10:00:00.000Z', ['2026-11-16T09:00:00.000Z', '2026-11-23T09:00:00.000Z']],
  ['00/30 +9 ?-5 * *', 'UTC', '2026-11-13T09:10:00.000Z', ['2026-11-13T09:30:00.000Z', '2026-11-14T09:00:00.000Z']],
  ['0 *-19/12 * * *', 'UTC', '2026-11-13T09:10:00.000Z', ['2026-11-13T12:00:00.000Z', '2026-11-14T00:00:00.000Z']],
  ['0 0 30 2 *', 'UTC', '2026-11-13T10:00:00.000Z', []],
])('runs "%s" in %s after %s at %j', (expression, zone, after, runs) => {
  expect(nextRuns(readSchedule(expression, zone), after, Math.max(1, runs.length))).toEqual(runs)
})

it.each([
  '',
  '0 9 * *',
  '60 9 * * *',
  '0 9 * * 7',
  '0 9-8 * * *',
  '0 9 * * x',
  '*/0 * * * *',
  'TZ=Moon 0 9 * * *',
  'TZ=+02:00 0 9 * * *',
])('refuses "%s"', (expression) => expect(() => readSchedule(expression)).toThrow(UnreadableSchedule))

it('reads "Local" as its own zone', () => {
  expect(readSchedule('TZ=Local 0 9 * * *').zone).toBe(Intl.DateTimeFormat().resolvedOptions().timeZone)
})

/** None of these times is in the hour that a clock change skips or repeats. */
const structured = [
  '30 8 * * *',
  '5 23 * * 0-2,5',
  '0 9 31 * *',
  '0 9-17 * * 1-5',
  '30 9-21/5 * * 6',
  '*/25 9-17 * * *',
  '* 4 * * 1',
]

it.each(['UTC', 'Europe/Oslo', 'America/New_York', 'Australia/Sydney', 'Asia/Kolkata'])(
  'starts schedules in %s when an independent parser says so, also as the clocks change',
  (zone) => {
    for (const expression of structured)
      for (const after of ['2027-03-12T12:00:00.000Z', '2027-10-01T12:00:00.000Z', '2027-10-29T12:00:00.000Z']) {
        const config = parseCron(expression, zone)
        expect(config.raw).toBeNull()
        const other = CronExpressionParser.parse(cronFields(config), { currentDate: after, tz: zone })
        const expected = Array.from({ length: 20 }, () => other.next().toISOString())
        expect(nextRuns(readSchedule(toCron(config)), after, 20)).toEqual(expected)
      }
  },
)
