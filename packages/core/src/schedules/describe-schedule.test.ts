/*
 * Sends cron expressions through `parseCron` and `describeSchedule` with the real English texts,
 * so a change to the parser or to the wording shows here, and checks the time formatter on its
 * own.
 */
import { expect, it } from 'vitest'
import { createI18n } from '../i18n/create-i18n.ts'
import type { Lookup } from '../lib/use-t.ts'
import english from '../locales/en.ts'
import { describeSchedule } from './describe-schedule.ts'
import { formatInTimeZone } from './format-in-time-zone.ts'
import { parseCron } from './schedule-config.ts'

const t = createI18n('en', { en: english }).getFixedT(null, 'autopilots') as unknown as Lookup

// A minute interval fills its last hour, so its window ends at 09:59, while an hourly window ends
// at its last run, 17:30. The hour list stays raw and thus has no words.
it.each([
  ['0 9 * * *', 'At 09:00 · every day'],
  ['5 * 15 * *', 'Every hour at :05 · on day 15 of every month'],
  ['30 */2 * * 1-5', 'Every 2 hours at :30 · Monday to Friday'],
  ['30 9-17 * * 1,2', 'Every hour · from 09:30 to 17:30 · Monday, Tuesday'],
  ['0 9-21/3 * * 0-2,4', 'Every 3 hours · from 09:00 to 21:00 · Sunday to Tuesday, Thursday'],
  ['* * * * 0,1,6', 'Every minute · Sunday, Monday, Saturday'],
  ['*/15 9 * * *', 'Every 15 minutes · from 09:00 to 09:59 · every day'],
  ['0 9,17 * * *', null],
])('puts "%s" into words', (expr, words) => expect(describeSchedule(t, parseCron(expr, 'UTC'))).toBe(words))

it('shows a time in the zone of its schedule, and in the machine’s where that is unknown', () => {
  const time = '2026-12-31T23:30:00Z'
  // Tokyo is nine hours ahead of UTC, so the day and the year change too.
  expect(formatInTimeZone(time, 'Asia/Tokyo', 'en')).toBe('Jan 1, 2027, 08:30')
  expect(formatInTimeZone(time, 'Local', 'en')).toBe(formatInTimeZone(time, null, 'en'))
  expect(formatInTimeZone('soon', 'UTC', 'en')).toBe('')
})
