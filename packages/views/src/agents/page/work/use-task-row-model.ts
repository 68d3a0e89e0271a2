import { isEndedTaskStatus } from '@quorvel/core/agents/latest-run.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useT, type Lookup } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { CircleQuestionMark, FileText, Hash, MessageCircle, Workflow, type LucideIcon } from 'lucide-react'
import { cancelReasonLabel, cancellationActorLabel, failureReasonLabel } from '../../../runs/run-reason-labels.ts'
import { taskStatusDisplay } from '../work-display.ts'

const statusKeys = [
  'dispatched',
  'waiting_local_directory',
  'running',
  'completed',
  'failed',
  'cancelled',
] as const satisfies readonly AgentTask['status'][]

/**
 * Returns the translated name of a run's status. Empty for a status that this version doesn't know. `t` must belong to
 * the namespace "agents".
 */
export function taskStatusLabel(status: string, t: Lookup): string {
  if (status === 'queued' || status === 'deferred') return t(($) => $.tab_body.activity.status.queued)
  const key = statusKeys.find((known) => known === status)
  return key ? t(($) => $.tab_body.activity.status[key]) : ''
}

interface TaskSource {
  SourceIcon: LucideIcon
  sourceLabel: string
  /** Shown instead of the issue's identifier if the run has no issue. */
  sourceFallback: string
}

function sourceOf({ chat_session_id, autopilot_run_id, doc_id }: AgentTask, t: Lookup): TaskSource {
  if (chat_session_id)
    return {
      SourceIcon: MessageCircle,
      sourceLabel: t(($) => $.tab_body.activity.source_chat),
      sourceFallback: t(($) => $.tab_body.activity.source_chat_session),
    }
  if (autopilot_run_id)
    return {
      SourceIcon: Workflow,
      sourceLabel: t(($) => $.tab_body.activity.source_autopilot),
      sourceFallback: t(($) => $.tab_body.activity.source_autopilot_run),
    }
  if (doc_id)
    return {
      SourceIcon: FileText,
      sourceLabel: t(($) => $.tab_body.activity.source_doc),
      sourceFallback: t(($) => $.tab_body.activity.source_doc_comment),
    }
  const untracked = t(($) => $.tab_body.activity.source_untracked)
  return { SourceIcon: CircleQuestionMark, sourceLabel: untracked, sourceFallback: untracked }
}

function sourceOfTask(task: AgentTask, issue: Issue | undefined, t: Lookup): TaskSource & { title: string } {
  if (task.issue_id)
    return {
      SourceIcon: Hash,
      sourceLabel: t(($) => $.tab_body.activity.source_issue),
      sourceFallback: '',
      title: issue?.title ?? t(($) => $.tab_body.activity.issue_short_fallback, { prefix: task.issue_id.slice(0, 8) }),
    }
  const source = sourceOf(task, t)
  if (task.kind !== 'quick_create') return { ...source, title: source.sourceFallback }
  const sourceFallback = isEndedTaskStatus(task.status)
    ? t(($) => $.tab_body.activity.source_quick_create)
    : t(($) => $.tab_body.activity.source_creating_issue)
  return { ...source, sourceFallback, title: sourceFallback }
}

/** Returns what every list of runs shows about a run, such as its title, source and issue. */
export function useTaskRowModel(task: AgentTask) {
  const { t } = useT('agents')
  const hasIssue = task.issue_id !== ''
  const issue = useIssue(useWorkspaceId(), task.issue_id)
  return {
    cfg: taskStatusDisplay(task.status),
    hasIssue,
    issue,
    issueRef: issueRouteRef({ id: task.issue_id, identifier: issue?.identifier ?? task.issue_identifier }),
    ...sourceOfTask(task, issue, t),
    failureLabel: task.status === 'failed' ? failureReasonLabel(task.failure_reason, t) : cancelReasonLabel(task, t),
    statusLabel: cancellationActorLabel(task, t) ?? taskStatusLabel(task.status, t),
  }
}
