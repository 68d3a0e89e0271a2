/*
 * Checks how run counts are sorted into 30 UTC days and then summed over a shorter or longer
 * window. The helpers build server buckets for one agent and read its activity from the map,
 * always with the same fixed time as now.
 */
import { expect, it } from 'vitest'
import type { AgentActivityBucket } from '../types/agent.ts'
import { buildActivityMap, summarizeActivityWindow } from './activity.ts'

/**
 * Half an hour past midnight UTC, so a run at 23:59 is recent but belongs to yesterday.
 */
const now = Date.parse('2026-03-30T00:30:00Z')
const bucket = (bucket_at: string, completed: number, failed = 0, cancelled = 0, ms?: number): AgentActivityBucket => ({
  agent_id: 'a',
  bucket_at,
  task_count: completed + failed + cancelled,
  failed_count: failed,
  completed_count: completed,
  cancelled_count: cancelled,
  ...(ms !== undefined && { duration_ms: ms, duration_count: 1 }),
})
const activityOf = (buckets: AgentActivityBucket[], created_at = '2026-01-01T00:00:00Z') =>
  buildActivityMap([{ id: 'a', created_at }], buckets, now).get('a')!

it('puts runs into the days of the last month, and counts each duration', () => {
  // 1 March is 29 days back and fills the first day. 28 February and tomorrow fall outside the
  // bars, yet their durations count: (300 + 101) / 2 = 200.5, rounded to 201.
  const { buckets, avgDurationMs } = activityOf([
    bucket('2026-03-31T00:00:00Z', 50, 0, 0, 300),
    bucket('2026-03-30T00:00:00Z', 1),
    bucket('2026-03-30T00:00:00Z', 2, 1),
    bucket('2026-03-29T23:59:00Z', 5),
    bucket('2026-03-01T00:00:00Z', 7),
    bucket('2026-02-28T00:00:00Z', 90, 0, 0, 101),
    bucket('soon', 90),
    { ...bucket('2026-03-30T00:00:00Z', 70), agent_id: 'b' },
  ])
  expect(buckets.map(({ completed }) => completed)).toEqual([7, ...Array<number>(27).fill(0), 5, 3])
  expect([buckets[29]!.total, avgDurationMs]).toEqual([4, 201])
})

// Ages are capped at 30, and an unreadable date counts as 30.
it.each([
  ['2026-03-30T00:00:00Z', 0],
  ['2026-03-20T00:00:00Z', 10],
  ['2026-01-01T00:00:00Z', 30],
  ['once', 30],
])('an agent made at %s is %i days old', (created, days) => expect(activityOf([], created).daysSinceCreated).toBe(days))

// Cancelled runs count as runs but not towards the rate, so two days give 9 runs and still 2 of 3,
// or 67%. A window of 90 days sums the 30 there are.
it.each([
  { days: 1, runs: 3, rate: 67 },
  { days: 2, runs: 9, rate: 67 },
  { days: 90, runs: 10, rate: 75 },
  { days: 0, runs: 0, rate: null },
])('sums $runs runs over $days days', ({ days, runs, rate }) => {
  const activity = activityOf([
    bucket('2026-03-30T00:00:00Z', 2, 1),
    bucket('2026-03-29T00:00:00Z', 0, 0, 6),
    bucket('2026-03-05T00:00:00Z', 1),
  ])
  expect(summarizeActivityWindow(activity, days)).toMatchObject({
    totalRuns: runs,
    successRate: rate,
    windowDays: days,
  })
  expect(summarizeActivityWindow(undefined, days)).toMatchObject({ buckets: [], totalRuns: 0, successRate: null })
})
