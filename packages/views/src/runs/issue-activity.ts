import { deriveIssueSurfaceActivity, type IssueActivityEntry } from '@quorvel/core/agents/issue-tasks.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { IssueWakeup, WakeupSummary } from '@quorvel/core/types/wakeup.ts'
import { shallow } from 'zustand/shallow'

/** Runs and wakeups of one issue. */
export interface IssueActivity {
  running: readonly AgentTask[]
  queued: readonly AgentTask[]
  /** The next wakeups of the issue. There may be more: each one has the total in `active_count`. */
  wakeups: readonly WakeupSummary[]
  /** Whether one of the issue's wakeups is paused. */
  isPaused: boolean
}

export type ActivityByIssue = ReadonlyMap<string, IssueActivity>

const nothing: IssueActivityEntry = { isWorking: false, isQueued: false, runningTasks: [], queuedTasks: [] }

const isSame = (a: IssueActivity, b: IssueActivity) =>
  a.isPaused === b.isPaused &&
  shallow(a.wakeups, b.wakeups) &&
  shallow(a.running, b.running) &&
  shallow(a.queued, b.queued)

const noWakeups: WakeupSummary[] = []

/** Contains only issues with runs or wakeups. Unchanged issues keep their object, so that their cards don't render again. */
export function activityByIssue(
  tasks: readonly AgentTask[],
  wakeups: readonly WakeupSummary[],
  paused: readonly Pick<IssueWakeup, 'issue_id'>[],
  before: ActivityByIssue,
): ActivityByIssue {
  const { activityByIssueId } = deriveIssueSurfaceActivity(tasks)
  const wakeupsOf = new Map<string, WakeupSummary[]>()
  for (const rule of wakeups) wakeupsOf.set(rule.issue_id, [...(wakeupsOf.get(rule.issue_id) ?? []), rule])
  const pausedIds = new Set(paused.map(({ issue_id }) => issue_id))
  const next = new Map<string, IssueActivity>()
  for (const id of new Set([...activityByIssueId.keys(), ...wakeupsOf.keys(), ...pausedIds])) {
    const { runningTasks: running, queuedTasks: queued } = activityByIssueId.get(id) ?? nothing
    const activity = { running, queued, wakeups: wakeupsOf.get(id) ?? noWakeups, isPaused: pausedIds.has(id) }
    const held = before.get(id)
    next.set(id, held && isSame(held, activity) ? held : activity)
  }
  return next
}
