import type { AgentTask } from '@quorvel/core/types/task.ts'
import { activeSince, formatDuration, useActivityNow } from '../../../runs/activity/elapsed-time.ts'

/** How long a run took, or has been running or waiting so far. */
export function RunElapsed({ task }: { task: AgentTask }) {
  const { started_at, completed_at } = task
  const now = useActivityNow(!completed_at)
  const text = completed_at
    ? started_at && formatDuration(started_at, Date.parse(completed_at))
    : formatDuration(activeSince(task), now)
  return text && <span className="flex-none text-caption text-faint-foreground tabular-nums">{text}</span>
}
