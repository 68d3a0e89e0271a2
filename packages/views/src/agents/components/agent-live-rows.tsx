/*
 * Renders the two rows of an agent's live card: a link to the issue being worked on, and the time
 * of the last finished run. The issue row receives just an id and loads the issue itself, whereas
 * the activity row is given its task and fetches nothing. Each row keeps its label and falls back
 * to a muted text when there is nothing to show.
 */
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { isUnavailable } from '@quorvel/core/issues/refs/use-issue-read-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { CardRow } from '../../actors/profile-card/card-rows.tsx'
import { AppLink } from '../../navigation/app-link.tsx'

interface CurrentIssueProps {
  workspaceId: string
  issueId: string
  /** Returns the path of an issue's page. Called with the issue's segment of the URL. */
  linkTo: (issueRef: string) => string
}

/**
 * Needs a real id, because it queries on mount. `CurrentIssueRow` therefore renders it only when
 * there is one; the hook could not be called conditionally inside the row.
 */
function CurrentIssue({ workspaceId, issueId, linkTo }: CurrentIssueProps) {
  const { t } = useT('issues')
  const { data: issue, error } = useQuery(issueDetailOptions(workspaceId, issueId))
  // Comes before the check for data: a query that failed without data would otherwise end in the
  // skeleton below, and the viewer would not learn that the issue is restricted.
  if (isUnavailable(error))
    return <span className="text-muted-foreground">{t(($) => $.waiting.restricted, { count: 1 })}</span>
  if (!issue) return <Skeleton className="h-3 w-32" />
  return (
    <TruncatedTooltip content={`${issue.identifier} ${issue.title}`}>
      <AppLink href={linkTo(issueRouteRef(issue))} className="truncate text-brand hover:underline">
        <span className="font-mono text-micro font-normal">{issue.identifier}</span> {issue.title}
      </AppLink>
    </TruncatedTooltip>
  )
}

export interface CurrentIssueRowProps extends Omit<CurrentIssueProps, 'issueId'> {
  /**
   * Undefined if the agent has no current issue. The key is still required, so a caller cannot
   * forget it.
   */
  issueId: string | undefined
  label: string
  emptyLabel: string
}

export const CurrentIssueRow = ({ issueId, label, emptyLabel, ...place }: CurrentIssueRowProps) => (
  <CardRow label={label}>
    {issueId ? (
      <CurrentIssue issueId={issueId} {...place} />
    ) : (
      <span className="text-muted-foreground">{emptyLabel}</span>
    )}
  </CardRow>
)

export interface LastActivityRowProps {
  task: Pick<AgentTask, 'status' | 'completed_at'> | undefined
  label: string
  emptyLabel: string
  failedLabel: string
}

/**
 * `completed_at` gates both the time and the badge. A task with status 'failed' but no completion
 * time shows just the empty label.
 */
export function LastActivityRow({ task, label, emptyLabel, failedLabel }: LastActivityRowProps) {
  const timeAgo = useTimeAgo()
  return (
    <CardRow label={label}>
      {task?.completed_at ? (
        <span>{timeAgo(task.completed_at)}</span>
      ) : (
        <span className="text-muted-foreground">{emptyLabel}</span>
      )}
      {task?.completed_at && task.status === 'failed' && (
        <TooltipHint label={failedLabel}>
          <Badge variant="warning" className="h-[18px] rounded-xs px-1.5 text-micro">
            <TriangleAlert className="size-3" />
            {failedLabel}
          </Badge>
        </TooltipHint>
      )}
    </CardRow>
  )
}
