import { formatDurationMs } from '@quorvel/core/agents/format-duration-ms.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { ArrowUpRight } from 'lucide-react'
import { memo } from 'react'
import { AppLink } from '../../../navigation/app-link.tsx'
import { AttributionBadge } from '../../../runs/attribution-badge.tsx'
import type { TranscriptItem } from '../../../runs/transcript/build-timeline.ts'
import { TranscriptButton } from '../../../runs/transcript/transcript-button.tsx'
import { TaskRowActions, TaskTitle } from './task-row-parts.tsx'
import { useTaskRowModel } from './use-task-row-model.ts'

interface RecentTaskRowProps {
  task: AgentTask
  agentName: string
  /** Opens the transcript. The caller renders it, because the row may be unmounted while it is open. */
  onOpenTranscript: (task: AgentTask, items: readonly TranscriptItem[], fromKeyboard: boolean) => void
}

const durationOf = ({ started_at, completed_at }: AgentTask): number =>
  started_at && completed_at ? Date.parse(completed_at) - Date.parse(started_at) : 0

/** A row for a finished run. */
export const RecentTaskRow = memo(function RecentTaskRow({ task, agentName, onOpenTranscript }: RecentTaskRowProps) {
  const { t } = useT('agents')
  const timeAgo = useTimeAgo()
  const { cfg, hasIssue, issue, issueRef, title, SourceIcon, sourceLabel, failureLabel, statusLabel } =
    useTaskRowModel(task)
  const duration = durationOf(task)
  return (
    <div className="group/task flex min-h-10 items-center gap-2.5 px-3 hover:bg-surface-hover">
      <cfg.icon className={cn('size-4 flex-none', cfg.textClass)} />
      {issue ? (
        <span className="flex-none font-mono text-caption text-muted-foreground">{issue.identifier}</span>
      ) : (
        <SourceIcon size={14} role="img" aria-label={sourceLabel} className="flex-none text-muted-foreground" />
      )}
      <div className="flex min-w-24 flex-1 items-baseline gap-2">
        <TaskTitle task={task} title={title} />
        {failureLabel && (
          <DeferredTooltip
            content={failureLabel}
            trigger={
              <span className="max-w-1/2 flex-none truncate text-caption text-destructive max-sm:hidden">
                {failureLabel}
              </span>
            }
          />
        )}
      </div>
      {task.attribution?.initiator && <AttributionBadge attribution={task.attribution} variant="avatar" />}
      {/* A long status, such as "Cancelled by …", is shortened before the title. */}
      <span className="flex min-w-0 items-center gap-1 text-caption text-muted-foreground [&>*+*]:flex-none">
        <span className={cn('truncate', cfg.textClass)}>{statusLabel}</span>
        <span aria-hidden>·</span>
        <span>{task.completed_at ? timeAgo(task.completed_at) : '—'}</span>
        {duration > 0 && (
          <span className="tabular-nums max-sm:hidden">
            {' · '}
            {formatDurationMs(duration)}
          </span>
        )}
      </span>
      <TaskRowActions>
        {/* Without an issue, an empty space replaces the link, so that the times of all rows are aligned. */}
        {hasIssue ? (
          <OpenIssueIconLink issueRef={issueRef} title={title} />
        ) : (
          <span className="w-(--button-height-xs)" />
        )}
        <TranscriptButton
          task={task}
          agentName={agentName}
          title={t(($) => $.tab_body.activity.transcript_tooltip)}
          onOpenTranscript={(items, fromKeyboard) => onOpenTranscript(task, items, fromKeyboard)}
        />
      </TaskRowActions>
    </div>
  )
})

function OpenIssueIconLink({ issueRef, title }: { issueRef: string; title: string }) {
  const { t } = useT('agents')
  const paths = useWorkspacePaths()
  return (
    <DeferredTooltip
      content={t(($) => $.tab_body.activity.open_issue_tooltip)}
      trigger={
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={t(($) => $.tab_body.activity.open_issue_aria)}
          render={<AppLink href={paths.issueDetail(issueRef)} newTabTitle={title} />}
        >
          <ArrowUpRight />
        </Button>
      }
    />
  )
}
