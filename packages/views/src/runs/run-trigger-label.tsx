import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { ReactNode } from 'react'
import { useWakeupLabel } from '../issue-wakeups/timeline/wakeup-source-chip.tsx'

interface RunTriggerLabelProps {
  task: AgentTask
  /** The text of `useTriggerText`, for runs that no wakeup has started. */
  fallback: string
  render: (label: string) => ReactNode
}

/** Provides the text for what started a run. */
export const RunTriggerLabel = ({ task, fallback, render }: RunTriggerLabelProps) =>
  task.wakeup_id && task.issue_id ? (
    <WakeupTriggerLabel issueId={task.issue_id} wakeupId={task.wakeup_id} render={render} />
  ) : (
    render(fallback)
  )

/** A component of its own, so that other runs don't subscribe to what the words need. */
const WakeupTriggerLabel = ({
  issueId,
  wakeupId,
  render,
}: { issueId: string; wakeupId: string } & Pick<RunTriggerLabelProps, 'render'>) =>
  render(useWakeupLabel(issueId, wakeupId))
