/*
 * Builds the two-column property list of the card. The issue record supplies the ids, labels and
 * due date, while queries for the workspace's projects and sub-issue progress, the parent issue
 * and the linked pull requests supply the rest. Each query fills its own row, so the list can show
 * up with few rows and grow as answers arrive. The assignee row is always there and also tells
 * whether that agent is running or queued on this issue.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { selectIssueTasks } from '@quorvel/core/agents/issue-tasks.ts'
import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { childIssueProgressOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { isPastDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { issuePullRequestsOptions } from '@quorvel/core/source-control/issue-pull-requests.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { ProgressRing } from '@quorvel/ui/components/progress-ring.tsx'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { useQuery } from '@tanstack/react-query'
import { Box, CornerLeftUp, type LucideIcon } from 'lucide-react'
import { useCallback, type ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { PullRequestInlineSummary } from '../../pull-requests/pull-request-inline-summary.tsx'
import { type IssueField, issueFields } from '../fields/issue-fields.ts'
import { useIssueFieldLabel } from '../fields/use-issue-field-label.ts'
import { dayText } from './issue-day.tsx'
import { LabelChips } from './label-chips.tsx'
import { RestCount } from './rest-count.tsx'

/**
 * An issue with five labels shows three chips and "+2".
 */
const MAX_LABELS = 3

/** Returns the most relevant pull request: the first one that is open or a draft, otherwise the first one. */
export const leadPullRequest = (prs: readonly PullRequest[]): PullRequest | undefined =>
  prs.find(({ state }) => state === 'open' || state === 'draft') ?? prs[0]

/** The assignee, project, labels and other fields in an issue's hover card. */
export function IssueHoverCardProperties({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const labelOf = useIssueFieldLabel()
  const locale = useLocale()
  const ws = useWorkspaceId()
  const { project_id: projectId, parent_issue_id: parentId, labels = [], due_date: due } = issue
  // This query depends on the workspace alone, not on the issue. Its result is a map from which
  // the counts of this issue are picked by id below.
  const { data: progress } = useQuery(childIssueProgressOptions(ws))
  // `enabled` has to follow the spread, so that it wins over a value from the shared options.
  // Without a project on the issue, the card doesn't request the project list.
  const { data: projects } = useQuery({ ...projectListOptions(ws), enabled: ws !== '' && Boolean(projectId) })
  // Hooks must run in the same order on every render, so this one is also called for an issue
  // without a parent. Whether the row appears depends on the record that comes back.
  const parent = useIssue(ws, parentId ?? '')
  const { data: linked } = useQuery(issuePullRequestsOptions(issue.id))

  // This is undefined while the projects are loading and also when the list doesn't contain the
  // id. The row is left out in both cases.
  const project = projects?.projects.find(({ id }) => id === projectId)
  const parts = progress?.get(issue.id)
  const prs = linked?.pull_requests ?? []
  // With four pull requests, the row shows this one and "+3". With a single one the remaining
  // count is 0, which renders nothing, and with an empty list the whole row is missing.
  const pr = leadPullRequest(prs)
  // The result is spread into `PropertyRow`. A prop written after the spread overrides it, which
  // is how the project row gets the `Box` icon but keeps the label of its field.
  const term = (field: IssueField) => ({
    icon: issueFields[field].icon,
    label: labelOf(field),
  })
  // A due date that `dayText` turns into an empty text is shown as it is stored. Progress needs a
  // total above 0, so an issue without sub-issues doesn't show "0/0".
  return (
    <dl className="grid grid-cols-[fit-content(9rem)_minmax(0,1fr)] items-center gap-x-3 gap-y-1.5 border-t border-border pt-2 text-caption">
      <PropertyRow {...term('assignee')}>
        <Assignee issue={issue} />
      </PropertyRow>
      {project && (
        <PropertyRow {...term('project')} icon={Box}>
          <span className="truncate">{project.title}</span>
        </PropertyRow>
      )}
      {parent && (
        <PropertyRow icon={CornerLeftUp} label={t(($) => $.detail.section_parent_issue)}>
          <span translate="no" className="flex-none font-mono text-muted-foreground">
            {parent.identifier}
          </span>
          <span className="truncate">{parent.title}</span>
        </PropertyRow>
      )}
      {labels.length > 0 && (
        <PropertyRow {...term('labels')}>
          <span className="flex min-w-0 flex-wrap items-center gap-1">
            <LabelChips labels={labels} max={MAX_LABELS} />
          </span>
        </PropertyRow>
      )}
      {due && (
        <PropertyRow {...term('due_date')}>
          <span className={cn(isPastDateOnly(due) && 'text-destructive')}>{dayText(due, locale) || due}</span>
        </PropertyRow>
      )}
      {parts && parts.total > 0 && (
        <PropertyRow {...term('child_progress')}>
          <ProgressRing done={parts.done} total={parts.total} size={12} />
          <span className="tabular-nums">
            {parts.done}/{parts.total}
          </span>
        </PropertyRow>
      )}
      {pr && (
        <PropertyRow {...term('pull_requests')}>
          <PullRequestInlineSummary pr={pr} />
          <RestCount count={prs.length - 1} />
        </PropertyRow>
      )}
    </dl>
  )
}

interface PropertyRowProps {
  /**
   * The component itself, not an element, because the row sets the size.
   */
  icon: LucideIcon
  label: string
  children: ReactNode
}

/**
 * Returns a fragment, so that `dt` and `dd` are direct children of the `dl` and each fills one of
 * its two grid columns. A wrapper element would put both into a single cell.
 */
export const PropertyRow = ({ icon: Icon, label, children }: PropertyRowProps) => (
  <>
    <dt className="flex min-w-0 items-center gap-1.5 text-muted-foreground">
      <Icon size={14} aria-hidden />
      {label}
    </dt>
    <dd className="flex min-w-0 items-center gap-1.5">{children}</dd>
  </>
)

function Assignee({ issue: { id: issueId, assignee_type: type, assignee_id: id } }: { issue: Issue }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  // `select` reduces the workspace's task snapshot to the tasks of this issue. `useCallback` keeps
  // the function the same between renders, so the selection runs again only when the snapshot or
  // the issue changes.
  const { data: tasks } = useQuery({
    ...agentTaskSnapshotOptions(useWorkspaceId()),
    select: useCallback((snapshot: AgentTask[]) => selectIssueTasks(snapshot, issueId), [issueId]),
  })
  // This return has to stay below the hooks, which must also run for an unassigned issue.
  if (!type || !id) return <span className="text-muted-foreground">{t(($) => $.actions.unassigned)}</span>
  // If the assignee is a squad, its agents also work on the issue, but the squad itself is never busy.
  const isBusy = (runs: AgentTask[] = []) => type === 'agent' && runs.some(({ agent_id }) => agent_id === id)
  // Running takes precedence over queued: an agent with one running and two queued tasks here
  // shows only the running text. Until the tasks have loaded, `isBusy` falls back to an empty list
  // and neither text appears.
  return (
    <>
      <ActorAvatar actorType={type} actorId={id} size="xs" profileLink={false} />
      <span className="truncate">{getActorName(type, id)}</span>
      {isBusy(tasks?.running) ? (
        <ShimmerText>{t(($) => $.agent_activity.status_running)}</ShimmerText>
      ) : (
        isBusy(tasks?.queued) && <ShimmerText active={false}>{t(($) => $.agent_activity.status_queued)}</ShimmerText>
      )}
    </>
  )
}
