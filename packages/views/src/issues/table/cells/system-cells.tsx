import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { formatDateOnly, toDateOnly } from '@quorvel/core/lib/dates.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { LabelPicker } from '../../../labels/label-picker.tsx'
import { ProjectPicker } from '../../../projects/components/project-picker.tsx'
import { dayText } from '../../chips/issue-day.tsx'
import { IssuePullRequestChips } from '../../chips/issue-pull-request-chips.tsx'
import { LabelChips } from '../../chips/label-chips.tsx'
import { ProjectChip } from '../../chips/project-chip.tsx'
import { useControlsDeferred } from '../../surface/facts/scroll-motion.tsx'
import { SubIssueProgress } from '../../chips/sub-issue-progress.tsx'
import { PriorityIcon } from '../../glyphs/priority-icon.tsx'
import { StatusIcon } from '../../glyphs/status-icon.tsx'
import { AssigneePicker } from '../../pickers/assignee-picker.tsx'
import { DueDatePicker, StartDatePicker } from '../../pickers/issue-date-pickers.tsx'
import { PriorityPicker } from '../../pickers/priority-picker.tsx'
import { StatusPicker } from '../../pickers/status-picker.tsx'
import type { SystemColumnKey } from '../columns/system-columns.ts'
import type { TableViewMeta } from '../table-view-meta.ts'
import { CellPicker, EmptyValue } from './cell-picker.tsx'

interface CellProps {
  issue: Issue
  meta: TableViewMeta
}

const MAX_LABELS = 2
const MAX_PULL_REQUESTS = 3

/** Returns the props that all pickers in cells have in common. */
const writing = ({ issue, meta }: CellProps) => ({
  align: 'start' as const,
  onUpdate: (patch: IssueUpdate) => meta.updateIssue?.(issue, patch),
})

function statusCell({ issue, meta }: CellProps) {
  const { categoryOf, colorOf, iconOf } = meta.page.statuses
  const { status, project_id: projectId } = issue
  const value = (
    <>
      <StatusIcon
        status={status}
        category={categoryOf(status)}
        color={colorOf(status)}
        icon={iconOf(status)}
        className="size-3.5"
      />
      <span className="truncate">{meta.statusLabel(status)}</span>
    </>
  )
  return (
    <CellPicker meta={meta} value={value}>
      {(popup) => <StatusPicker {...writing({ issue, meta })} {...{ issue, status, projectId }} {...popup} />}
    </CellPicker>
  )
}

function priorityCell({ issue, meta }: CellProps) {
  const { priority } = issue
  const value = (
    <>
      <PriorityIcon priority={priority} />
      <span className={cn('truncate', priority === 'none' && 'text-faint-foreground')}>
        {meta.page.t(($) => $.priority[priority])}
      </span>
    </>
  )
  return (
    <CellPicker meta={meta} value={value}>
      {(popup) => <PriorityPicker {...writing({ issue, meta })} priority={priority} {...popup} />}
    </CellPicker>
  )
}

function Person({ type, id, meta }: { type: ActorType; id: string; meta: TableViewMeta }) {
  const controlsDeferred = useControlsDeferred()
  return (
    <>
      <ActorAvatar actorType={type} actorId={id} size="xs" enableHoverCard={!controlsDeferred} profileLink={false} />
      <span className="truncate">{meta.page.getActorName(type, id)}</span>
    </>
  )
}

function assigneeCell({ issue, meta }: CellProps) {
  const { assignee_type: assigneeType, assignee_id: assigneeId } = issue
  const value = assigneeType && assigneeId ? <Person type={assigneeType} id={assigneeId} meta={meta} /> : undefined
  return (
    <CellPicker meta={meta} value={value}>
      {(popup) => <AssigneePicker {...writing({ issue, meta })} {...{ assigneeType, assigneeId }} {...popup} />}
    </CellPicker>
  )
}

function labelsCell({ issue: { id, labels = [] }, meta }: CellProps) {
  return (
    <CellPicker meta={meta} value={labels.length > 0 ? <LabelChips labels={labels} max={MAX_LABELS} /> : undefined}>
      {(popup) => <LabelPicker issueId={id} {...popup} />}
    </CellPicker>
  )
}

function projectCell({ issue, meta }: CellProps) {
  const projectId = issue.project_id ?? null
  const project = projectId === null ? undefined : meta.projectMap.get(projectId)
  return (
    <CellPicker meta={meta} value={project && <ProjectChip project={project} className="text-label font-normal" />}>
      {(popup) => <ProjectPicker {...writing({ issue, meta })} projectId={projectId} {...popup} />}
    </CellPicker>
  )
}

function startDateCell({ issue, meta }: CellProps) {
  const startDate = issue.start_date ?? null
  return (
    <CellPicker meta={meta} value={startDate ? dayText(startDate, meta.page.locale) : undefined}>
      {(popup) => <StartDatePicker {...writing({ issue, meta })} startDate={startDate} {...popup} />}
    </CellPicker>
  )
}

function dueDateCell({ issue, meta }: CellProps) {
  const { locale, today, statuses } = meta.page
  const category = statuses.categoryOf(issue.status)
  // Finished issues aren't marked as overdue.
  const isOpen = category !== 'done' && category !== 'closed'
  const dueDate = issue.due_date ?? null
  const value = dueDate ? (
    <span className={cn(isOpen && dueDate < today && 'text-destructive')}>{dayText(dueDate, locale)}</span>
  ) : undefined
  return (
    <CellPicker meta={meta} value={value}>
      {(popup) => <DueDatePicker {...writing({ issue, meta })} dueDate={dueDate} {...popup} />}
    </CellPicker>
  )
}

/** Shows the date without the time. */
const dateOf = (time: string, { page }: TableViewMeta): ReactNode => (
  <span className="block truncate text-muted-foreground">
    {formatDateOnly(toDateOnly(new Date(time)), { year: 'numeric', month: 'short', day: 'numeric' }, page.locale)}
  </span>
)

function childProgressCell({ issue, meta }: CellProps) {
  const progress = meta.childProgressMap.get(issue.id)
  return <span className="flex">{progress ? <SubIssueProgress {...progress} /> : <EmptyValue meta={meta} />}</span>
}

function pullRequestsCell({ issue, meta }: CellProps) {
  const pullRequests = meta.pullRequests[issue.id]
  if (!pullRequests?.length) return <EmptyValue meta={meta} />
  return (
    <span className="flex">
      <IssuePullRequestChips pullRequests={pullRequests} max={MAX_PULL_REQUESTS} />
    </span>
  )
}

function creatorCell({ issue: { creator_type: type, creator_id: id }, meta }: CellProps) {
  if (!type || !id) return <EmptyValue meta={meta} />
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <Person type={type} id={id} meta={meta} />
    </span>
  )
}

/**
 * The renderers of all built-in columns except the title. They are plain functions, because a component for each
 * cell would slow down scrolling.
 */
export const systemCells: Record<Exclude<SystemColumnKey, 'title'>, (cell: CellProps) => ReactNode> = {
  identifier: ({ issue }) => (
    <span translate="no" className="block truncate font-mono text-caption text-muted-foreground">
      {issue.identifier}
    </span>
  ),
  status: statusCell,
  priority: priorityCell,
  assignee: assigneeCell,
  labels: labelsCell,
  project: projectCell,
  start_date: startDateCell,
  due_date: dueDateCell,
  created_at: ({ issue, meta }) => dateOf(issue.created_at, meta),
  updated_at: ({ issue, meta }) => dateOf(issue.updated_at, meta),
  child_progress: childProgressCell,
  pull_requests: pullRequestsCell,
  creator: creatorCell,
}
