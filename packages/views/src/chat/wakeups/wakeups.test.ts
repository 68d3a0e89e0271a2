/*
 * Tests the pure functions behind the wakeup list and its editor: offered and picked times, the
 * limit on checks, the request to the server, warnings, run states, order and wording. Each
 * function takes the current time as an argument, so the tests pass a fixed one and need no fake
 * clock. Many cases sit right at a boundary, to pin down whether a limit itself still counts.
 */
import { formatSnoozeTime } from '@quorvel/core/inbox/format-snooze-time.ts'
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'
import { describe, expect, it } from 'vitest'
import { activeFirst, isWakeupRunningOut, relativeTime, wakeupReportState } from './wakeup-text.ts'
import {
  checkTiming,
  INTERVAL_PRESETS_S,
  KEEP,
  pickedTime,
  reminderPresets,
  timingChange,
  WAKEUP_MAX_WAIT_MS,
} from './wakeup-timing.ts'

const HOUR = 3_600_000
/**
 * Noon on 4 March, as months count from zero. It is built in local time, like the presets and
 * picked times, so the expected clock times hold in any time zone.
 */
const now = new Date(2026, 2, 4, 12).getTime()
const iso = (time: number) => new Date(time).toISOString()
/**
 * An hourly check that ends in ten hours, unless the given fields say otherwise.
 */
const wakeup = (fields: Partial<ChatWakeup>): ChatWakeup => ({
  id: 'w',
  chat_session_id: 's',
  kind: 'check',
  status: 'active',
  interval_seconds: 3600,
  expires_at: iso(now + 10 * HOUR),
  created_at: iso(now),
  ...fields,
})

describe('timing', () => {
  // At 14:59, 18:00 is three hours and one minute away and is offered. At 15:00 it is exactly
  // three hours away and is left out.
  it.each([
    [new Date(2026, 2, 4, 14, 59), ['17:59', '18:00', '15:59', '09:00']],
    [new Date(2026, 2, 4, 15), ['16:00', '18:00', '09:00']],
    [new Date(2026, 2, 5, 0, 30), ['01:30', '03:30', '18:00', '09:00']],
  ])('offers reminders at %s', (at, times) => {
    const offered = reminderPresets(at.getTime()).map((preset) => new Date(preset.at).toTimeString().slice(0, 5))
    // Only the set of times matters here, so both sides are sorted. The next line checks that the
    // last preset falls on the following day.
    expect(offered.toSorted()).toEqual(times.toSorted())
    expect(new Date(reminderPresets(at.getTime()).at(-1)!.at).getDate()).toBe(at.getDate() + 1)
  })

  it('brings a deadline forward that would take more than a hundred checks', () => {
    const held = wakeup({ expires_at: iso(now + 20 * HOUR) })
    expect(checkTiming(held, undefined, KEEP, now).limited).toBe(false)
    expect(checkTiming(held, 300, KEEP, now)).toEqual({
      intervalSeconds: 300,
      deadline: now + 100 * 300_000,
      limited: true,
    })
    // A missing deadline parses to NaN, which is never later than the limit.
    expect(checkTiming(wakeup({ expires_at: null }), 300, KEEP, now).limited).toBe(false)
    expect(checkTiming(wakeup({ interval_seconds: null }), undefined, KEEP, now).intervalSeconds).toBe(
      INTERVAL_PRESETS_S[0],
    )
  })

  const later = { kind: 'at', at: now + 5 * HOUR } as const
  // The stored interval counts as no change. 900 seconds allow 25 hours of checks, enough for the
  // ten-hour deadline, but 300 seconds allow only 8 hours and 20 minutes, so the deadline is sent
  // too. A deadline in 101 hours is cut to 100 even if the user has chosen nothing.
  it.each([
    { of: { kind: 'at' }, choice: { reminder: later }, sent: { at: iso(later.at) } },
    { of: { kind: 'condition' }, choice: { deadline: later }, sent: { expires_at: iso(later.at) } },
    { of: {}, choice: { interval: 3600 }, sent: undefined },
    { of: {}, choice: { interval: 900 }, sent: { interval_seconds: 900 } },
    { of: {}, choice: { interval: 300 }, sent: { interval_seconds: 300, expires_at: iso(now + 100 * 300_000) } },
    { of: { expires_at: iso(now + 101 * HOUR) }, choice: {}, sent: { expires_at: iso(now + 100 * HOUR) } },
    { of: { kind: 'event' }, choice: { deadline: later }, sent: undefined },
  ])('sends $sent for $choice', ({ of, choice, sent }) => {
    expect(timingChange(wakeup(of), { interval: undefined, deadline: KEEP, reminder: KEEP, ...choice }, now)).toEqual(
      sent,
    )
  })

  it('takes picked times that are still to come and near enough', () => {
    const today = new Date(2026, 2, 4)
    // The current minute is already too late, whereas the furthest allowed moment is still
    // accepted.
    expect(pickedTime(today, '12:00', now, WAKEUP_MAX_WAIT_MS)).toBeUndefined()
    expect(pickedTime(today, '12:01', now, WAKEUP_MAX_WAIT_MS)).toBe(now + 60_000)
    expect(pickedTime(today, '14:00', now, 2 * HOUR)).toBe(now + 2 * HOUR)
    expect(pickedTime(today, '14:01', now, 2 * HOUR)).toBeUndefined()
    expect(pickedTime(today, 'noon', now, 2 * HOUR)).toBeUndefined()
  })
})

// A fifth of ten hours is two hours, and exactly that much doesn't warn yet. For a wait of one
// hour a fifth is only 12 minutes, so there the fixed half hour decides.
it.each([
  { when: 'a fifth of the wait is left', left: 2 * HOUR, runsOut: false },
  { when: 'less is left', left: 2 * HOUR - 60_000, runsOut: true },
  { when: 'half an hour is left of a short wait', left: 29 * 60_000, whole: HOUR, runsOut: true },
  { when: 'the deadline has passed', left: -HOUR, runsOut: true },
  { when: 'it is a reminder', left: 60_000, kind: 'at', runsOut: false },
])('runs out: $runsOut when $when', ({ left, whole = 10 * HOUR, kind = 'check', runsOut }) => {
  const held = wakeup({ kind, expires_at: iso(now + left), created_at: iso(now + left - whole) })
  expect(isWakeupRunningOut(held, now)).toBe(runsOut)
})

// A null run status counts as waiting, but an undefined one gives no report.
it.each([
  ['fired', 'completed', undefined],
  ['fired', 'running', 'running'],
  ['expired', 'cancelled', 'failed'],
  ['fired', null, 'waiting'],
  ['fired', undefined, undefined],
  ['active', 'failed', undefined],
])('reports of a wakeup that is %s with a run that is %s: %s', (status, last_task_status, state) => {
  expect(wakeupReportState(wakeup({ status, last_task_id: 't', last_task_status }))).toBe(state)
})

it('puts the wait that ends soonest first, and unreadable ends last', () => {
  const wakeups = [
    wakeup({ id: 'unreadable', expires_at: 'soon' }),
    wakeup({ id: 'late' }),
    wakeup({ id: 'reminder', kind: 'at', fire_at: iso(now + HOUR) }),
    wakeup({ id: 'over', status: 'fired' }),
  ]
  expect(activeFirst(wakeups).map(({ id }) => id)).toEqual(['reminder', 'late', 'unreadable'])
})

it('words distances and moments to come', () => {
  // Minutes are used below one hour, hours below 48, and days from exactly 48 hours on, in either
  // direction.
  expect(relativeTime('en', iso(now + 59 * 60_000), now)).toBe('in 59 minutes')
  expect(relativeTime('en', iso(now + 47 * HOUR), now)).toBe('in 47 hours')
  expect(relativeTime('en', iso(now - 48 * HOUR), now)).toBe('2 days ago')
  expect(relativeTime('en', undefined, now)).toBe('')
  const format = (...at: [number, number, number, number]) => formatSnoozeTime(new Date(...at), new Date(now), 'en-GB')
  expect(format(2026, 2, 4, 18)).toBe('18:00')
  expect(format(2026, 2, 5, 9)).toBe('tomorrow 9:00')
  // Six days ahead is still shown as a weekday. The same weekday a week later would be ambiguous,
  // and from there on the date is shown.
  expect(format(2026, 2, 10, 9)).toBe('Tue 9:00')
  expect(format(2026, 2, 11, 9)).toBe('11 Mar, 9:00')
  expect(format(2027, 0, 1, 9)).toBe('1 Jan 2027, 9:00')
})
