/*
 * Checks how a reported rate limit window is judged at a fixed current time, so the results don't
 * depend on the clock. The helper builds a 300-minute window that resets in 180 minutes, which
 * means that 120 minutes, or 40%, have passed.
 */
import { expect, it } from 'vitest'
import { describeRateLimitWindow, tightestRateLimitWindow } from './rate-limits.ts'

const now = Date.parse('2026-03-05T12:00:00Z')
const minutesFromNow = (minutes: number) => new Date(now + minutes * 60_000).toISOString()
const describe = (used_percent: number, more: object = {}, observedAt: string | null = minutesFromNow(0)) =>
  describeRateLimitWindow(
    { kind: 'session', window_minutes: 300, used_percent, status: 'ok', resets_at: minutesFromNow(180), ...more },
    observedAt,
    now,
  )

// In the last case, the reset time has passed. This is checked first, so neither the rejection nor
// the 99% counts.
it.each([
  [69.9, {}, 'normal', false],
  [70, {}, 'warning', false],
  [90, {}, 'critical', false],
  [100, {}, 'critical', true],
  [40, { status: 'rejected' }, 'critical', true],
  [10, { status: 'warning' }, 'warning', false],
  [99, { status: 'rejected', resets_at: minutesFromNow(-1) }, 'normal', false],
])('judges %s percent %o as %s, limited: %s', (used, more, tone, limited) => {
  expect(describe(used, more)).toMatchObject({ tone, limited })
})

it('tells how far use runs ahead of time, but not early in a window', () => {
  // Using 60% in 120 minutes is 0.5% per minute, so the other 40% last 80 minutes.
  expect(describe(60)).toMatchObject({ elapsedPercent: 40, aheadOfPace: 20, runsOutInMinutes: 80 })
  // If the report's time is invalid, the current time is used instead.
  expect(describe(60, {}, 'soon')).toMatchObject({ aheadOfPace: 20 })
  expect(describe(42).aheadOfPace).toBeUndefined()
  // Only 5 of 300 minutes have passed, which is less than the required 10%.
  expect(describe(60, { resets_at: minutesFromNow(295) }).aheadOfPace).toBeUndefined()
})

it('has no use left once the window has been reset, and finds the tightest of the others', () => {
  const reset = describe(95, { resets_at: minutesFromNow(0) })
  expect(reset).toEqual({ window: reset.window, hasReset: true, limited: false, tone: 'normal' })
  const refused = describe(20, { status: 'rejected' })
  // A rejected window ranks as 100%, so it beats the one at 80%.
  expect(tightestRateLimitWindow([reset, describe(80), refused])).toBe(refused)
  expect(tightestRateLimitWindow([])).toBeUndefined()
})
