/*
 * Runs one snapshot through both the map for issue lists and the selection for a single issue. The
 * two must sort runs into running and queued alike.
 */
import { expect, it } from 'vitest'
import type { AgentTask } from '../types/task.ts'
import { deriveIssueSurfaceActivity, selectIssueTasks } from './issue-tasks.ts'

const task = (id: string, issue_id: string, status: AgentTask['status'], wakeup_id?: string): AgentTask => ({
  id,
  issue_id,
  status,
  agent_id: 'fern',
  created_at: '',
  ...(wakeup_id && { wakeup_id }),
})

it('tells what agents do on each issue, and nothing of runs that have ended', () => {
  // Run d has no wakeup, e has ended and f has no issue, so none of them counts. Issue three
  // therefore gets no entry at all, while c is queued thanks to its wakeup.
  const snapshot = [
    task('a', 'one', 'running'),
    task('b', 'one', 'dispatched'),
    task('c', 'two', 'deferred', 'wakeup'),
    task('d', 'three', 'deferred'),
    task('e', 'three', 'completed'),
    task('f', '', 'running'),
  ]
  const { activityByIssueId, runningIssueIds } = deriveIssueSurfaceActivity(snapshot)
  const told = [...activityByIssueId].map(([id, { isWorking, isQueued }]) => [id, isWorking, isQueued])
  expect(told).toEqual([
    ['one', true, true],
    ['two', false, true],
  ])
  expect([...runningIssueIds]).toEqual(['one'])
  const { running, queued } = selectIssueTasks(snapshot, 'one')
  expect([running, queued].map((tasks) => tasks.map(({ id }) => id))).toEqual([['a'], ['b']])
})
