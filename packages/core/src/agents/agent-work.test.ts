/*
 * Checks how an agent's current and finished runs are selected and ordered, and how durations are
 * written. `task` fills in the same agent, issue and creation time for each run, so a case names
 * only the fields that decide its outcome.
 */
import { expect, it } from 'vitest'
import type { AgentTask } from '../types/task.ts'
import { selectActiveWork, selectFinishedWork } from './agent-work.ts'
import { formatDurationMs } from './format-duration-ms.ts'

const task = (id: string, status: string, fields: Partial<AgentTask> = {}) =>
  ({ id, agent_id: 'otis', issue_id: 'i', status, created_at: '2026-01-01T00:00:00Z', ...fields }) as AgentTask
const ids = (tasks: readonly AgentTask[]) => tasks.map(({ id }) => id).join(' ')

it('lists what an agent does now: running work first, the oldest of each kind on top', () => {
  const snapshot = [
    task('queued', 'queued'),
    task('later', 'running', { created_at: '2026-01-02T00:00:00Z' }),
    task('folder', 'waiting_local_directory'),
    task('running', 'running'),
    task('dispatched', 'dispatched'),
    task('deferred', 'deferred'),
    task('done', 'completed'),
    task('chat', 'running', { chat_session_id: 'c' }),
    task('other', 'running', { agent_id: 'fern' }),
  ]
  // `later` is listed before `running` in the snapshot but was created a day after it. `deferred`
  // has no rank and is left out, just like the ended run.
  expect(ids(selectActiveWork(snapshot, 'otis'))).toBe('running later dispatched folder queued')
})

it('lists finished work once, newest first', () => {
  const at = (completed_at: string) => ({ completed_at })
  const moved = task('moved', 'failed', at('2026-01-05T00:00:00Z'))
  const pages = [
    { tasks: [task('moved', 'running'), task('new', 'completed', at('2026-01-06T00:00:00Z'))] },
    { tasks: [moved, task('old', 'cancelled', at('2026-01-03T00:00:00Z')), task('untimed', 'completed')] },
    { tasks: [task('chat', 'completed', { ...at('2026-01-07T00:00:00Z'), chat_session_id: 'c' })] },
  ]
  // The copy of `moved` on the second page replaces the running one from the first. `untimed` is
  // left out because it has no completion time to sort by.
  expect(ids(selectFinishedWork(pages))).toBe('new moved old')
})

// Rounding to seconds must come before the split into units: 119,600 ms is 120 s and thus `2m
// 00s`, not `1m 60s`. A short run shows at least one second.
it.each([
  [0, '—'],
  [200, '1s'],
  [12_400, '12s'],
  [124_000, '2m 04s'],
  [119_600, '2m 00s'],
  [5_400_000, '1h 30m'],
])('writes %i ms as “%s”', (ms, text) => {
  expect(formatDurationMs(ms)).toBe(text)
})
