import { expect, it } from 'vitest'
import type { AgentTask } from '../types/task.ts'
import { isCurrentWakeup, wakeupRun } from './wakeup-runs.ts'

const task = (id: string, status: AgentTask['status'], wakeup_id?: string): AgentTask => ({
  id,
  status,
  wakeup_id,
  agent_id: 'fern',
  issue_id: 'i',
  created_at: '2026-01-01T00:00:00Z',
})

it('finds the run that a rule has under way before its last one', () => {
  const rule = { id: 'w', last_task_id: 'last' }
  const tasks = [task('last', 'completed', 'w'), task('other', 'running', 'v'), task('now', 'deferred', 'w')]
  expect(wakeupRun(rule, tasks)?.id).toBe('now')
  expect(wakeupRun(rule, tasks.slice(0, 2))?.id).toBe('last')
  expect(wakeupRun(rule, [])).toBeUndefined()
})

it.each([
  { enabled: true, last_task_status: null, current: true },
  { enabled: false, last_task_status: 'queued' as const, current: true },
  { enabled: false, last_task_status: 'running' as const, task: task('t', 'failed'), current: false },
  { enabled: false, last_task_status: null, task: task('t', 'waiting_local_directory'), current: true },
])('counts a rule as current: $current', ({ current, task: run, ...rule }) =>
  expect(isCurrentWakeup(rule, run)).toBe(current),
)
