import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { ReactNode } from 'react'
import { useWakeupLabel } from '../issue-wakeups/timeline/wakeup-source-chip.tsx'

interface RunTriggerLabelProps {
  task: AgentTask
  /** For runs that weren't started by a wakeup. Use `useTriggerText`. */
  fallback: string
  render: (label: string) => ReactNode
}

/** Passes the text for what started a run to `render`. */
export const RunTriggerLabel = ({ task, fallback, render }: RunTriggerLabelProps) =>
  task.wakeup_id && task.issue_id ? (
    <WakeupTriggerLabel issueId={task.issue_id} wakeupId={task.wakeup_id} render={render} />
  ) : (
    render(fallback)
  )

/** A separate component, so that runs without a wakeup don't subscribe to the queries behind the text. */
const WakeupTriggerLabel = ({
  issueId,
  wakeupId,
  render,
}: { issueId: string; wakeupId: string } & Pick<RunTriggerLabelProps, 'render'>) =>
  render(useWakeupLabel(issueId, wakeupId))
