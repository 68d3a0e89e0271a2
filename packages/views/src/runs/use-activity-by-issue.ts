import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { pausedWakeupsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { workspaceWakeupSummariesOptions } from '@quorvel/core/issue-wakeups/wakeup-summaries.ts'
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { IssueWakeup, WakeupSummary } from '@quorvel/core/types/wakeup.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { activityByIssue, type ActivityByIssue } from './issue-activity.ts'

const noTasks: readonly AgentTask[] = []
const noWakeups: readonly WakeupSummary[] = []
const noPauses: readonly IssueWakeup[] = []

/** Runs and wakeups of all issues in the workspace. Call it once for a list of issues. */
export function useActivityByIssue(): ActivityByIssue {
  const ws = useWorkspaceId()
  // Fetched after the first paint, so that the issues appear sooner.
  const enabled = useIsPainted() && ws !== ''
  const { data: tasks = noTasks } = useQuery(agentTaskSnapshotOptions(ws))
  const { data: wakeups = noWakeups } = useQuery({ ...workspaceWakeupSummariesOptions(ws), enabled })
  const { data: paused = noPauses } = useQuery({ ...pausedWakeupsOptions(ws), enabled })
  const [held, setHeld] = useState(() => ({
    tasks,
    wakeups,
    paused,
    activity: activityByIssue(tasks, wakeups, paused, new Map()),
  }))
  if (held.tasks === tasks && held.wakeups === wakeups && held.paused === paused) return held.activity
  const activity = activityByIssue(tasks, wakeups, paused, held.activity)
  setHeld({ tasks, wakeups, paused, activity })
  return activity
}
