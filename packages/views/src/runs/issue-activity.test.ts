/*
 * Covers which issues `activityByIssue` includes and when it reuses a record from the previous
 * result.
 */
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { WakeupSummary } from '@quorvel/core/types/wakeup.ts'
import { expect, it } from 'vitest'
import { activityByIssue } from './issue-activity.ts'

it('changes the record of an issue only when something has happened on it', () => {
  const run = (issue_id: string, status = 'running') => ({ id: issue_id + status, issue_id, status }) as AgentTask
  // Issue `c` has only a completed run, so it must be missing from the keys below.
  const [a, b, done] = [run('a'), run('b', 'queued'), run('c', 'completed')]
  const wakeups = [{ issue_id: 'd', active_count: 2 }] as WakeupSummary[]
  const paused = [{ issue_id: 'e' }]
  const before = activityByIssue([a, b, done], wakeups, paused, new Map())
  expect([...before.keys()]).toEqual(['a', 'b', 'd', 'e'])

  const after = activityByIssue([a, run('b'), done], wakeups, paused, before)
  // `toBe` compares identity. `toEqual` would also pass for a rebuilt record, which would make the
  // cards render again.
  expect(after.get('a')).toBe(before.get('a'))
  expect(after.get('d')).toBe(before.get('d'))
  expect(after.get('b')).toMatchObject({ running: [{ issue_id: 'b' }], queued: [] })
  expect(activityByIssue([], [], [], after).size).toBe(0)
})
