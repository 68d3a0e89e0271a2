/*
 * Checks how a window is fitted to what cron can express, and how a single time of day becomes a
 * repeated one with or without an earlier value.
 */
import type { EveryTime } from '@quorvel/core/schedules/schedule-config.ts'
import { expect, it } from 'vitest'
import { clampWindow, defaultEveryTime } from './every-time.ts'

it('keeps a window within what cron can say', () => {
  const typed = { from: '09:10', to: '07:40' }
  expect(clampWindow(typed, 'hours', 30)).toEqual({ from: '09:30', to: '09:30' })
  expect(clampWindow(typed, 'minutes', 30)).toEqual({ from: '09:00', to: '09:59' })
})

const office: EveryTime = {
  kind: 'every',
  unit: 'hours',
  interval: 2,
  minute: 0,
  window: { from: '09:00', to: '17:00' },
}

// Hour 20 lies after the window's end at 17, so the window stays; 00:05 to 23:05 covers the day,
// so it becomes null.
it.each([
  ['10:15', null, { interval: 1, minute: 15, window: null }],
  ['10:15', office, { interval: 2, minute: 15, window: { from: '10:15', to: '17:15' } }],
  ['20:00', office, { interval: 2, minute: 0, window: { from: '09:00', to: '17:00' } }],
  ['00:05', { ...office, window: { from: '03:00', to: '23:00' } }, { minute: 5, window: null }],
])('repeats from %s on, after %o', (time, anchor, next) => {
  expect(defaultEveryTime({ kind: 'at', time }, anchor)).toMatchObject(next)
})
