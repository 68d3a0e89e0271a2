/*
 * Renders one ended run as a row: its trigger, an optional reason, the spend and the buttons.
 * Hooks and helpers turn the task into texts first, and the shared parts from the log row then lay
 * them out. Whether there is a reason decides the shape: it adds a second line with the agent's
 * name and takes the duration out of the tooltip. The row holds no state of its own and hands the
 * opening of a transcript to its caller.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { summarizeTaskUsage } from '@quorvel/core/usage/usage-cost.ts'
import { formatDuration } from '@quorvel/ui/lib/format-duration.ts'
import { TaskStatusIcon } from '../../issues/timeline/runs/task-status-icon.tsx'
import { formatTokens, hasTokenFigure } from '../../usage/format-usage.ts'
import { RetryRunButton } from '../retry-run-button.tsx'
import { useFormatSpend, useStatusLabel, useTriggerText } from '../run-labels.ts'
import { useStatusReason } from '../run-reason-labels.ts'
import { RunTriggerLabel } from '../run-trigger-label.tsx'
import type { TranscriptItem } from '../transcript/build-timeline.ts'
import { TranscriptButton } from '../transcript/transcript-button.tsx'
import { canRetryRun } from '../use-retry-run.ts'
import { LogRowActions, RowShell, RowStatus, TaskCommentCoverage } from './log-row.tsx'

interface PastRowProps {
  task: AgentTask
  showIssue?: boolean
  /** Called to show the transcript. The caller renders it, because the row can disappear while it is open. */
  onOpenTranscript: (items: readonly TranscriptItem[], fromKeyboard: boolean) => void
}

/**
 * Time from start to end as text. Undefined if a time is missing or unreadable, so that the
 * tooltip leaves it out. From 10:00:00 to 10:02:05 the difference is 125,000 ms, and
 * formatDuration gets 125 seconds.
 */
function durationOf({ started_at, completed_at }: AgentTask): string | undefined {
  if (!started_at || !completed_at) return undefined
  const seconds = (Date.parse(completed_at) - Date.parse(started_at)) / 1000
  return Number.isNaN(seconds) ? undefined : formatDuration(seconds, '0s')
}

/** One past run with its trigger, cost, and reason for a failure or cancellation. */
export function PastRow({ task, showIssue = false, onOpenTranscript }: PastRowProps) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const timeAgo = useTimeAgo()
  const formatSpend = useFormatSpend()
  const trigger = useTriggerText(task)
  const status = useStatusLabel(task.status)
  // Undefined for a completed run, which therefore keeps its duration in the tooltip.
  const reason = useStatusReason(task)
  // Can be missing. The status then shows a dash instead of an amount, and the tooltip has neither
  // tokens nor models.
  const usage = summarizeTaskUsage(task.usage)
  const agentName = task.agent_id && getActorName('agent', task.agent_id)
  const time = task.completed_at ? timeAgo(task.completed_at) : '—'
  // Parts of the tooltip in their display order. Those that don't apply are falsy and get filtered
  // out before the join, so a separator only stands between two actual parts.
  const facts = [
    agentName,
    !reason && durationOf(task),
    time,
    usage && hasTokenFigure(usage) && t(($) => $.runs_timeline.tokens_count, { tokens: formatTokens(usage.tokens) }),
    usage?.models.join(', '),
  ]
  // The end of the row only shows an icon and the spend, so status and time are added as text for
  // screen readers. The status may wrap as soon as the usage has credits. RetryRunButton doesn't
  // check whether a retry is possible, so canRetryRun has to be asked here.
  return (
    <RowShell task={task} title={facts.filter(Boolean).join(' · ')} multiline={Boolean(reason)} showIssue={showIssue}>
      <div className="min-w-0 flex-1">
        <div className="flex min-w-0 items-baseline gap-2">
          <RunTriggerLabel
            task={task}
            fallback={trigger}
            render={(label) => <span className="truncate">{label}</span>}
          />
          <TaskCommentCoverage task={task} />
        </div>
        {reason && (
          <p className="text-caption text-muted-foreground">
            {agentName && `${agentName} · `}
            <span className={cn(task.status === 'failed' && 'text-destructive')}>{reason}</span>
          </p>
        )}
      </div>
      <RowStatus title={reason ?? status} wrap={Boolean(usage?.credits.size)}>
        <TaskStatusIcon status={task.status} />
        <span className="sr-only">
          {status} · {time}
        </span>
        {usage ? formatSpend(usage) : '—'}
      </RowStatus>
      <LogRowActions>
        <TranscriptButton
          task={task}
          agentName={agentName}
          title={t(($) => $.execution_log.transcript_tooltip)}
          onOpenTranscript={onOpenTranscript}
        />
        {canRetryRun(task) && <RetryRunButton task={task} />}
      </LogRowActions>
    </RowShell>
  )
}
