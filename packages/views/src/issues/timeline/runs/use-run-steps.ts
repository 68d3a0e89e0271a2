import { useTaskMessages } from '@quorvel/core/chat/task-transcript.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { AgentTask, TaskMessage } from '@quorvel/core/types/task.ts'
import { useMemo } from 'react'
import { buildSteps } from '../../../runs/transcript/build-steps.ts'
import { buildTimeline } from '../../../runs/transcript/build-timeline.ts'
import { useTraceIssueLabels } from '../../../runs/transcript/trace-issue-labels.ts'

const noMessages: TaskMessage[] = []

interface RunStepsOptions {
  enabled: boolean
  /** Uses only the latest messages, because a run in progress can have thousands and receives more each second. */
  limit?: number
}

/** The steps of a run, updated while it is in progress. */
export function useRunSteps(task: AgentTask, { enabled, limit = Infinity }: RunStepsOptions) {
  const { data: messages = noMessages, isLoading } = useTaskMessages(task.id, task.status === 'running', enabled)
  const isCut = messages.length > limit
  const items = useMemo(() => buildTimeline(isCut ? messages.slice(-limit) : messages), [messages, isCut, limit])
  const formatText = useTraceIssueLabels(useWorkspaceId(), task.issue_id, items, enabled)
  const steps = useMemo(() => buildSteps(items), [items])
  return { steps, formatText, isCut, isLoading }
}
