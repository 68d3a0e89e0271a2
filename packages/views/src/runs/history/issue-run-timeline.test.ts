/*
 * Checks the calculations behind the run history: totals, lanes and idle gaps, grouping by day,
 * axis ticks, the step curve and short model names. The tasks are built from minute offsets to one
 * fixed noon, and that noon is also the base of the `nowMs` passed in, so the results don't depend
 * on the clock.
 */
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { expect, it } from 'vitest'
import { niceTicks, stepCurvePath, timeTicks } from './chart-scales.ts'
import { buildRunTimeline, groupRunsByDay, idleSpanAround, shortModelName } from './issue-run-timeline.ts'

const MINUTE = 60_000
/**
 * Noon in local time, because the code under test cuts days and hours in local time too.
 */
const noon = new Date(2026, 0, 10, 12).getTime()
const at = (minutes: number) => new Date(noon + minutes * MINUTE).toISOString()
/**
 * The model is named like a property that plain objects inherit, so sums by model must not mistake
 * that property for an earlier amount.
 */
const dollars = (cost: number, fields = {}) => [{ model: 'constructor', cost_usd_ticks: cost * 1e10, ...fields }]
const run = (id: string, from: number, to: number | null, fields: Partial<AgentTask> = {}): AgentTask => ({
  id,
  agent_id: 'fern',
  issue_id: 'i',
  status: to === null ? 'running' : 'completed',
  created_at: at(from),
  started_at: at(from),
  completed_at: to === null ? null : at(to),
  ...fields,
})

it('sums up the runs of an issue', () => {
  // 'asleep' is neither active nor finished and 'timeless' has no readable start, so both are
  // dropped, along with the 9 dollars of the former.
  const timeline = buildRunTimeline(
    [
      run('late', 60, 70, { usage: dollars(1) }),
      run('long', 0, 90, { agent_id: 'otis', usage: dollars(4, { output_tokens: 10 }) }),
      run('silent', 20, 30, { status: 'failed' }),
      run('now', 80, null),
      run('unborn', 5, 6, { status: 'cancelled', started_at: null, usage: [] }),
      run('asleep', 1, null, { status: 'deferred', usage: dollars(9) }),
      run('timeless', 1, 2, { created_at: '', started_at: null }),
      run('credits', 95, 96, { usage: [{ provider: 'amp', credits_micros: 3_000_000 }] }),
    ],
    noon + 120 * MINUTE,
  )
  // The rows are ordered by start, but the costs add up by end: 'late' ends at minute 70 with 1,
  // 'long' at 90 with 1 + 4 = 5.
  expect(timeline.runs.map(({ task, costSoFar }) => [task.id, costSoFar])).toEqual([
    ['long', 5],
    ['unborn', 0],
    ['silent', 0],
    ['late', 1],
    ['now', 5],
    ['credits', 5],
  ])
  expect(timeline).toMatchObject({
    totalCost: 5,
    totalCredits: new Map([['amp', 3]]),
    pricedCount: 3,
    tokens: { output: 10, total: 10 },
    agentMs: (10 + 90 + 10 + 1) * MINUTE,
    elapsedMs: 120 * MINUTE,
    failedCount: 1,
    cancelledCount: 1,
    activeCount: 1,
    peak: { task: { id: 'long' } },
    costByAgent: [
      { key: 'otis', cost: 4 },
      { key: 'fern', cost: 1 },
    ],
    costByModel: [{ key: 'constructor', cost: 5 }],
  })
  // 'credits' has usage without a dollar cost, so it adds a step that stays at 5.
  expect(timeline.cumulative.map(({ cost }) => cost)).toEqual([1, 5, 5])
  expect(timeline.lanes.map(({ agentId, runs }) => [agentId, runs.length])).toEqual([
    ['otis', 1],
    ['fern', 5],
  ])
  expect(timeline.runs[1]!.durationMs).toBeUndefined()
  // The run of 'otis' covers minute 15, but only the runs of 'fern' count here.
  expect(idleSpanAround(timeline.runs, noon + 15 * MINUTE, 'fern')).toEqual({
    fromMs: noon + 6 * MINUTE,
    toMs: noon + 20 * MINUTE,
  })
})

it('has an empty timeline for an issue without runs', () => {
  const { extent, domain, elapsedMs, peak } = buildRunTimeline([], noon)
  expect([extent, elapsedMs, peak]).toEqual([[noon, noon], 0, undefined])
  expect(domain[1]).toBeGreaterThan(domain[0])
})

it('parts days at midnight, the newest first', () => {
  // The offsets from noon give 23:59 for 'eve' and 00:01 for 'night'.
  const { runs } = buildRunTimeline([run('eve', 719, 719.5), run('night', 721, 722), run('day', 0, 1)], noon)
  const groups = groupRunsByDay(runs)
  expect(groups.map((group) => group.runs.map(({ task }) => task.id))).toEqual([['night'], ['eve', 'day']])
})

// The top tick is never below the maximum: 4.01 needs steps of 2 up to 6. The ticks are compared
// exactly, so 0.1 * 3 would not pass as 0.3.
it.each([
  [0.37, [0.1, 0.2, 0.3, 0.4]],
  [4, [1, 2, 3, 4]],
  [4.01, [2, 4, 6]],
  [1.23, [0.5, 1, 1.5]],
  [97, [25, 50, 75, 100]],
  [250, [100, 200, 300]],
  [-1, []],
  [NaN, []],
])('scales up to %d', (max, ticks) => expect(niceTicks(max)).toEqual(ticks))

it('marks an axis by hours for a day and a half, and by days beyond that', () => {
  const kinds = (span: number) => timeTicks([noon, noon + span]).map(({ kind }) => kind)
  expect(new Set(kinds(36 * 60 * MINUTE))).toEqual(new Set(['hour']))
  expect(new Set(kinds(36 * 60 * MINUTE + 1))).toEqual(new Set(['day']))
  expect(timeTicks([noon, new Date(2026, 0, 20, 12).getTime()]).map(({ t }) => new Date(t).getDate())).toEqual([
    11, 13, 15, 17, 19,
  ])
  expect(timeTicks([noon, noon + 3 * 60 * MINUTE]).map(({ t }) => new Date(t).getHours())).toEqual([13, 14])
})

it('draws the total as steps', () => {
  expect(stepCurvePath([], [0, 10], 1).line).toBe('M0,100 L1000,100.00')
  // Time 5 of 10 is x 500, and cost 1 of 2 is y 50, as y grows downwards from the top.
  expect(stepCurvePath([{ t: 5, cost: 1 }], [0, 10], 2)).toEqual({
    line: 'M0,100 L500.00,100.00 L500.00,50.00 L1000,50.00',
    area: 'M0,100 L500.00,100.00 L500.00,50.00 L1000,50.00 L1000,100 L0,100 Z',
  })
})

// Only one prefix is cut off, and an id that isn't recognised comes back whole, with its prefix
// and suffix.
it.each([
  ['claude-opus-5-5-high', 'Opus 5.5 high'],
  ['anthropic/claude-sonnet-4-5-20250929', 'Sonnet 4.5'],
  ['claude-opus-4-5[1m]', 'Opus 4.5'],
  ['gpt-6.1-sol', 'GPT-6.1 Sol'],
  ['google/gemini-2.5-flash-lite', 'Gemini 2.5 Flash Lite'],
  ['claude-3-5-sonnet', 'claude-3-5-sonnet'],
  ['claude-opus-4.5', 'claude-opus-4.5'],
  ['a/b/claude-opus-4', 'a/b/claude-opus-4'],
  ['x/composer-1[1m]', 'x/composer-1[1m]'],
])('shortens %s', (model, name) => expect(shortModelName(model)).toBe(name))
