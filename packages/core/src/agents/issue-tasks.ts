import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { AgentTask, AgentTaskStatus } from '../types/task.ts'
import { agentTaskSnapshotOptions } from './agent-lists.ts'

const waiting: ReadonlySet<AgentTaskStatus> = new Set(['queued', 'dispatched', 'waiting_local_directory'] as const)

/** Whether a run is waiting to start. A deferred run counts only if a wakeup will start it. */
export const isQueuedTaskStatus = (status: AgentTaskStatus, wakeupId?: string | null): boolean =>
  waiting.has(status) || (status === 'deferred' && Boolean(wakeupId))

export interface IssueTasks {
  running: AgentTask[]
  queued: AgentTask[]
}

/**
 * The active runs of one issue. Use it as `select` of the workspace's snapshot query, so that a row rerenders only when
 * its own runs change.
 */
export function selectIssueTasks(snapshot: readonly AgentTask[], issueId: string): IssueTasks {
  const tasks = snapshot.filter(({ issue_id }) => issue_id === issueId)
  return {
    running: tasks.filter(({ status }) => status === 'running'),
    queued: tasks.filter(({ status, wakeup_id }) => isQueuedTaskStatus(status, wakeup_id)),
  }
}

export interface IssueActivityEntry {
  isWorking: boolean
  isQueued: boolean
  runningTasks: AgentTask[]
  queuedTasks: AgentTask[]
}

export interface IssueSurfaceActivity {
  /** The activity by issue id. Contains only issues with active runs. */
  activityByIssueId: ReadonlyMap<string, IssueActivityEntry>
  runningIssueIds: ReadonlySet<string>
}

/** The agents' activity on each issue, for lists of issues. */
export function deriveIssueSurfaceActivity(tasks: readonly AgentTask[]): IssueSurfaceActivity {
  const activityByIssueId = new Map<string, IssueActivityEntry>()
  const runningIssueIds = new Set<string>()
  for (const task of tasks) {
    const isRunning = task.status === 'running'
    if (!task.issue_id || !(isRunning || isQueuedTaskStatus(task.status, task.wakeup_id))) continue
    let entry = activityByIssueId.get(task.issue_id)
    if (!entry) {
      entry = { isWorking: false, isQueued: false, runningTasks: [], queuedTasks: [] }
      activityByIssueId.set(task.issue_id, entry)
    }
    if (isRunning) {
      entry.isWorking = true
      entry.runningTasks.push(task)
      runningIssueIds.add(task.issue_id)
    } else {
      entry.isQueued = true
      entry.queuedTasks.push(task)
    }
  }
  return { activityByIssueId, runningIssueIds }
}

const noTasks: AgentTask[] = []

export function useIssueSurfaceActivity(): IssueSurfaceActivity {
  const { data: tasks = noTasks } = useQuery(agentTaskSnapshotOptions(useWorkspaceId()))
  return useMemo(() => deriveIssueSurfaceActivity(tasks), [tasks])
}
