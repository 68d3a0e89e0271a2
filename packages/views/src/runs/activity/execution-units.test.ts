/*
 * Checks how runs fold into units, how the server's counts are divided between agents and squads,
 * and how durations are worded. The tested functions are pure, so runs with a few fields are
 * enough.
 */
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { expect, it } from 'vitest'
import { formatDuration } from './elapsed-time.ts'
import { collapseWorkingAgentsWithSnapshot, groupExecutionTasksByActor } from './execution-units.ts'

let id = 0
const run = (agent_id: string, squad_id?: string, status = 'running') =>
  ({ id: String((id += 1)), agent_id, squad_id, status }) as AgentTask

it('folds a squad’s chain of runs into one unit, unless the squad is gone', () => {
  // The squad id of otis is trimmed to S, the blank one of pia counts as none, and the run with
  // neither agent nor squad is dropped. Six runs thus give three units.
  const runs = [
    run('lead', 'S'),
    run('fern'),
    run('otis', ' S ', 'queued'),
    run('pia', '  '),
    run(''),
    run('lead', 'S'),
  ]
  const told = (lookup?: ReadonlySet<string>) =>
    groupExecutionTasksByActor(runs, lookup).map((unit) => [
      unit.id,
      unit.runningCount,
      unit.queuedCount,
      unit.agentIds,
    ])
  expect(told()).toEqual([
    ['S', 2, 1, ['lead', 'otis']],
    ['fern', 1, 0, ['fern']],
    ['pia', 1, 0, ['pia']],
  ])
  // An empty set knows no squad, so runs fall back to their agents, in order of first appearance.
  expect(told(new Set()).map(([unit]) => unit)).toEqual(['lead', 'fern', 'otis', 'pia'])
})

// In the first case, agent a has 4 runs by the server's count. Two go to S as in the snapshot, and
// the other 2 stay with a because it also has a run of its own. Agent b adds 1, so S has 3.
it.each([
  {
    when: 'a member works for the squad and by itself',
    agents: { a: 4, b: 1 },
    runs: [run('a', 'S'), run('a', 'S'), run('a'), run('b', 'S')],
    units: { S: [3, ['a', 'b']], a: [2, []] },
  },
  { when: 'no runs are known', agents: { a: 2, b: 0 }, runs: [], units: { a: [2, []], b: [0, []] } },
  {
    when: 'the scope has fewer runs',
    agents: { a: 1 },
    runs: [run('a', 'S'), run('a', 'S')],
    units: { S: [1, ['a']] },
  },
  { when: 'the scope has more runs', agents: { a: 3 }, runs: [run('a', 'S')], units: { S: [3, ['a']] } },
  { when: 'the scope has none of its runs', agents: { a: 0 }, runs: [run('a', 'S')], units: {} },
])('keeps the server’s counts when $when', ({ agents, runs, units }) => {
  const working = Object.entries(agents).map(([agent, running_task_count]) => ({ id: agent, running_task_count }))
  const found = collapseWorkingAgentsWithSnapshot(working, runs)
  expect(Object.fromEntries(found.map((unit) => [unit.id, [unit.runningTaskCount, unit.memberAgentIds]]))).toEqual(
    units,
  )
})

// Seconds are rounded before they are split, so 59.5 becomes 60 and reads "1m 00s", never "60s".
it.each([
  [59.4, '59s'],
  [59.5, '1m 00s'],
  [187, '3m 07s'],
  [3599.5, '1h 00m'],
  [172_800, '48h 00m'],
  [-5, '0s'],
])('words %d seconds of work', (seconds, text) => {
  const start = Date.UTC(2026, 0, 1)
  expect(formatDuration(new Date(start).toISOString(), start + seconds * 1000)).toBe(text)
})
it('words no time without a start', () => expect(formatDuration('', 0)).toBe(''))
