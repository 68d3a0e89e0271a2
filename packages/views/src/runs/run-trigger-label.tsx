import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { ReactNode } from 'react'

interface RunTriggerLabelProps {
  task: AgentTask
  /** What `useTriggerText` says of the run. */
  fallback: string
  render: (label: string) => ReactNode
}

/** Gives the text for what started a run. */
// placeholder: for a run that a wakeup has started, what the wakeup waited for
export const RunTriggerLabel = ({ fallback, render }: RunTriggerLabelProps) => render(fallback)
