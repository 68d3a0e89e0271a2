import { expect, it } from 'vitest'
import {
  aggregateSquadDashboardRows,
  bucketUnknownAgentRows,
  DELETED_AGENTS_ROW_ID,
  DELETED_SQUADS_ROW_ID,
  mergeAgentDashboardRows,
  RESTRICTED_AGENTS_ROW_ID,
  type RunTimeRow,
} from './agent-usage.ts'
import { aggregateAgentFailures, aggregateFailureClasses, aggregateSquadFailures } from './run-failures.ts'
import { aggregateDailyTasks } from './run-outcomes.ts'
import { aggregateCostByAgent } from './usage-sums.ts'
import type { UsageRow } from './usage-cost.ts'

const used = (agent_id: string, dollars: number, squad_id = ''): UsageRow => ({
  agent_id,
  squad_id,
  provider: 'practice',
  model: 'm',
  input_tokens: 10,
  cost_usd_ticks: dollars * 10_000_000_000,
  task_count: 1,
})
const ran = (agent_id: string, task_count: number, more: Partial<RunTimeRow> = {}): RunTimeRow => ({
  agent_id,
  squad_id: '',
  total_seconds: task_count * 60,
  task_count,
  failed_count: 0,
  cancelled_count: 0,
  ...more,
})
const failure = (failure_reason: string, task_count: number, agent_id = 'a', squad_id = '') => ({
  date: '2025-03-01',
  agent_id,
  squad_id,
  failure_reason,
  task_count,
})

it('keeps the runs of an agent that worked both alone and in a squad', () => {
  const runs = [ran('a', 6, { metered_task_count: 4 }), ran('a', 4, { squad_id: 's', metered_task_count: 3 })]
  const [row] = mergeAgentDashboardRows(aggregateCostByAgent([used('a', 1), used('a', 2, 's')]), runs)
  expect(row).toMatchObject({ cost: 3, tokens: 20, seconds: 600, taskCount: 10, unreportedTaskCount: 3 })
})

it.each([
  { when: 'the server counts no metered runs', metered: undefined, unreported: 0, reported: false },
  { when: 'some runs reported', metered: 2, unreported: 3, reported: true },
])('shows no totals for an agent without usage when $when', ({ metered, unreported, reported }) => {
  const [row] = mergeAgentDashboardRows([], [ran('a', 5, { metered_task_count: metered })])
  expect(row).toMatchObject({
    hasUsageTotals: false,
    unreportedTaskCount: unreported,
    hasReportedUsage: reported,
    seconds: 300,
  })
})

it('folds deleted agents into one last row once the agents are known', () => {
  const rows = mergeAgentDashboardRows(
    aggregateCostByAgent([used('gone', 5), used('lost', 4), used('here', 1), used(RESTRICTED_AGENTS_ROW_ID, 2)]),
    [ran('gone', 3)],
  )
  expect(bucketUnknownAgentRows(rows)).toEqual(rows)
  const folded = bucketUnknownAgentRows(rows, new Set(['here']))
  expect(folded.map(({ agentId }) => agentId)).toEqual([RESTRICTED_AGENTS_ROW_ID, 'here', DELETED_AGENTS_ROW_ID])
  expect(folded.at(-1)).toMatchObject({ cost: 9, tokens: 20, seconds: 0, taskCount: 0 })
})

it('groups what squads triggered, deleted squads together', () => {
  const usage = [used('a', 1, 's'), used('b', 2, 's'), used('a', 9), used('a', 5, 'x'), used('a', 5, 'y')]
  const runs = [ran('a', 3, { squad_id: 's' }), ran('a', 4, { squad_id: 's', metered_task_count: 4 })]
  const rows = aggregateSquadDashboardRows(usage, runs, new Set(['a', 'b']), new Set(['s']))
  expect(rows.map(({ squadId, cost }) => [squadId, cost])).toEqual([
    [DELETED_SQUADS_ROW_ID, 10],
    ['s', 3],
  ])
  expect(rows[1]!.members.map(({ agentId, taskCount }) => [agentId, taskCount])).toEqual([
    ['b', 1],
    ['a', 7],
  ])
})

it('counts failures as a share of all runs', () => {
  const rows = [failure('', 9), failure('timeout', 1), failure('', 4, 'b', 's'), failure('new_reason', 1, 'c', 's')]
  expect(aggregateAgentFailures(rows)).toMatchObject([
    { agentId: 'c', failed: 1, total: 1, rate: 1, classes: { other: 1 } },
    { agentId: 'a', failed: 1, total: 10, rate: 0.1, classes: { timeout: 1 } },
  ])
  expect(aggregateSquadFailures(rows)).toMatchObject([{ squadId: 's', failed: 1, total: 5 }])
  expect(aggregateFailureClasses(rows).map(({ failureClass }) => failureClass)).toEqual(['timeout', 'other'])
})

it('never counts fewer than no completed runs', () => {
  const odd = ran('a', 3, { date: '2025-03-01', failed_count: 2, cancelled_count: 2 })
  expect(aggregateDailyTasks([odd])).toMatchObject([{ completed: 0, failed: 2, cancelled: 2 }])
})
