import { deriveIssueSurfaceActivity, type IssueActivityEntry } from '@quorvel/core/agents/issue-tasks.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { WakeupSummary } from '@quorvel/core/types/wakeup.ts'
import { shallow } from 'zustand/shallow'

/** What agents do on one issue, or will. */
export interface IssueActivity {
  running: readonly AgentTask[]
  queued: readonly AgentTask[]
  /** How many rules will wake an agent for it. */
  wakeups: number
}

export type ActivityByIssue = ReadonlyMap<string, IssueActivity>

const nothing: IssueActivityEntry = { isWorking: false, isQueued: false, runningTasks: [], queuedTasks: [] }

const isSame = (a: IssueActivity, b: IssueActivity) =>
  a.wakeups === b.wakeups && shallow(a.running, b.running) && shallow(a.queued, b.queued)

/** Only issues that something happens on. An issue on which nothing has changed keeps its record, and so its card. */
export function activityByIssue(
  tasks: readonly AgentTask[],
  wakeups: readonly WakeupSummary[],
  before: ActivityByIssue,
): ActivityByIssue {
  const { activityByIssueId } = deriveIssueSurfaceActivity(tasks)
  // Each row of an issue tells the number of all of them.
  const counts = new Map(wakeups.map(({ issue_id, active_count }) => [issue_id, active_count]))
  const next = new Map<string, IssueActivity>()
  for (const id of new Set([...activityByIssueId.keys(), ...counts.keys()])) {
    const { runningTasks: running, queuedTasks: queued } = activityByIssueId.get(id) ?? nothing
    const activity = { running, queued, wakeups: counts.get(id) ?? 0 }
    const held = before.get(id)
    if (running.length + queued.length + activity.wakeups > 0)
      next.set(id, held && isSame(held, activity) ? held : activity)
  }
  return next
}
