/*
 * Checks the date helpers, the week shells and the sums over usage rows against a clock held at
 * noon UTC on Wednesday, 12 March 2025. Two tests move the clock to another day first. Expected
 * values follow from that day and from weeks that start on Monday.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { UsageRow } from './usage-cost.ts'
import { addDaysIso, formatShortDate, pctChange, todayIso, weekStartIso } from './usage-dates.ts'
import { buildWeekShells, weeksInPeriod } from './usage-periods.ts'
import { aggregateByWeek, aggregateDailyCost, computeCostInWindow, sliceWindow } from './usage-sums.ts'

const TICKS = 10_000_000_000
/**
 * `more` is spread last, so an explicit undefined in it clears the cost in ticks.
 */
const row = (date: string, dollars = 1, more: Partial<UsageRow> = {}): UsageRow => ({
  date,
  provider: 'practice',
  model: 'unpriced',
  cost_usd_ticks: dollars * TICKS,
  ...more,
})

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2025-03-12T12:00:00Z') }))
afterEach(() => void vi.useRealTimers())

it('reads today in the viewer’s time zone, and in the system’s when the zone is unknown', () => {
  // This is 23:30 on 2 March in New York, but 10:00 on 3 March in Kolkata.
  vi.setSystemTime(new Date('2025-03-03T04:30:00Z'))
  expect(todayIso('America/New_York')).toBe('2025-03-02')
  expect(todayIso('Asia/Kolkata')).toBe('2025-03-03')
  expect(todayIso('Nowhere/At_All')).toBe(todayIso())
})

it('counts in calendar days', () => {
  // 9 March is a Sunday, so its week began six days earlier.
  expect(weekStartIso('2025-03-09')).toBe('2025-03-03')
  expect(weekStartIso('2025-03-03')).toBe('2025-03-03')
  expect(addDaysIso('2024-02-28', 1)).toBe('2024-02-29')
  expect(addDaysIso('2025-03-01', -1)).toBe('2025-02-28')
  expect(formatShortDate('2025-03-07')).toBe('Mar 7')
})

it.each([
  [150, 100, 50],
  [5, 0, undefined],
  [0, 10, -100],
  [87.5, 100, -12],
])('compares %s with %s', (current, previous, change) => expect(pctChange(current, previous)).toBe(change))

it('cuts a period and the one before it, and leaves today out of whole days', () => {
  vi.setSystemTime(new Date('2025-03-10T12:00:00Z'))
  const days = ['2025-02-23', '2025-02-24', '2025-02-25', '2025-03-02', '2025-03-03', '2025-03-04', '2025-03-10']
  const rows = [...days, '2025-03-11'].map((date) => row(date))
  // The last seven days begin on 4 March, the seven before on 25 February. `filtered` has no upper
  // bound, so the row of the 11th stays in.
  const { filtered, prevFiltered } = sliceWindow(rows, 7, 'UTC')
  expect(filtered.map(({ date }) => date)).toEqual(['2025-03-04', '2025-03-10', '2025-03-11'])
  expect(prevFiltered.map(({ date }) => date)).toEqual(['2025-02-25', '2025-03-02', '2025-03-03'])
  // Counts 3 to 9 March, which hold two rows. The offset of 7 moves this to 24 February to 2
  // March, which hold three.
  expect(computeCostInWindow(rows, 7, 'UTC')).toBe(2)
  expect(computeCostInWindow(rows, 7, 'UTC', 7)).toBe(3)
})

it('marks the weeks that a period or today cuts off', () => {
  // 20 February is a Thursday, which leaves four days of its week; the current week has three so
  // far.
  const weeks = buildWeekShells('UTC', 4, '2025-02-20')
  expect(weeks.map(({ weekStart, daysCovered, partial }) => [weekStart, daysCovered, partial])).toEqual([
    ['2025-02-17', 4, true],
    ['2025-02-24', 7, false],
    ['2025-03-03', 7, false],
    ['2025-03-10', 3, true],
  ])
  expect(weeks[0]!.rangeLabel).toBe('Feb 17 – Feb 23')
  expect(buildWeekShells('UTC', 0.5)).toHaveLength(1)
  expect(weeksInPeriod('UTC', 7)).toEqual({ weekCount: 2, earliestDay: '2025-03-06' })
})

it('sums up weeks without the days before the period', () => {
  // 19 February lies in the first week but before the earliest day, so that week sums to 2, not 3.
  const rows = [row('2025-02-19'), row('2025-02-20', 2), row('2025-03-12', 4, { input_tokens: 5 })]
  const { weeklyCostStack, weeklyTokens } = aggregateByWeek(rows, 'UTC', 4, '2025-02-20')
  expect(weeklyCostStack.map(({ total }) => total)).toEqual([2, 0, 0, 4])
  expect(weeklyTokens.at(-1)).toMatchObject({ input: 5, output: 0, weekStart: '2025-03-10' })
})

it('adds up the rounded parts of a cost, the oldest day first', () => {
  // Without ticks, the cost has to come from the token counts. Both parts are about 0.334 dollars:
  // rounded first they add up to 0.66, while rounding their sum would give 0.67.
  const priced = { model: 'claude-sonnet-4-5', provider: 'claude', cost_usd_ticks: undefined }
  const [first, second] = aggregateDailyCost([
    row('2025-03-02', 0, { ...priced, input_tokens: 111_333, output_tokens: 22_267 }),
    row('2025-03-01'),
  ])
  expect(first).toMatchObject({ date: '2025-03-01', label: '3/1', total: 1 })
  expect(second).toMatchObject({ input: 0.33, output: 0.33, total: 0.66 })
})
