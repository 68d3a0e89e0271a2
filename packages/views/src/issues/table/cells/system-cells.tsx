/*
 * Renders the built-in columns of an issue's row, each found by its key in `systemCells`. Columns
 * that can be edited prepare their value and hand it to `editable`, which puts it into a cell
 * picker together with the picker of the field. The other columns only display something. Values
 * come from the issue or from the lookups in the table's meta. If there is none, editable cells
 * pass undefined to the cell picker, while progress, pull requests and creator draw the empty
 * value themselves.
 */
import { formatDateOnly, toDateOnly } from '@quorvel/core/lib/dates.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { dayText } from '../../chips/issue-day.tsx'
import { IssuePullRequestChips } from '../../chips/issue-pull-request-chips.tsx'
import { LabelChips } from '../../chips/label-chips.tsx'
import { IssueProjectChip } from '../../chips/issue-project-chip.tsx'
import { useControlsDeferred } from '../../surface/facts/scroll-motion.tsx'
import { SubIssueProgress } from '../../chips/sub-issue-progress.tsx'
import { type EditableIssueField, issueFieldPickers } from '../../fields/issue-field-pickers.tsx'
import { PriorityIcon } from '../../glyphs/priority-icon.tsx'
import { StatusIcon } from '../../glyphs/status-icon.tsx'
import type { SystemColumnKey } from '../columns/system-columns.ts'
import type { TableViewMeta } from '../table-view-meta.ts'
import { CellPicker, EmptyValue } from './cell-picker.tsx'

interface CellProps {
  issue: Issue
  meta: TableViewMeta
}

const MAX_LABELS = 2
const MAX_PULL_REQUESTS = 3

/** A value with the picker that changes it. */
const editable = (field: EditableIssueField, { issue, meta }: CellProps, value: ReactNode) => (
  <CellPicker meta={meta} value={value}>
    {(popup) =>
      issueFieldPickers[field](issue, {
        ...popup,
        // Comes after the spread popup props, so this handler and the alignment win over props of
        // the same name. Without `updateIssue` in the meta, a choice is dropped silently.
        onUpdate: (patch) => meta.updateIssue?.(issue, patch),
        align: 'start',
      })
    }
  </CellPicker>
)

/**
 * The issue holds only the status itself. Its category, color, icon and label are looked up
 * through the meta.
 */
function statusCell(cell: CellProps) {
  const { status } = cell.issue
  const { page, statusLabel } = cell.meta
  const { categoryOf, colorOf, iconOf } = page.statuses
  return editable(
    'status',
    cell,
    <>
      <StatusIcon
        status={status}
        category={categoryOf(status)}
        color={colorOf(status)}
        icon={iconOf(status)}
        className="size-3.5"
      />
      <span className="truncate">{statusLabel(status)}</span>
    </>,
  )
}

/**
 * The priority `none` is a value with its own icon and text, so this cell is never empty; the text
 * is just fainter.
 */
function priorityCell(cell: CellProps) {
  const { priority } = cell.issue
  return editable(
    'priority',
    cell,
    <>
      <PriorityIcon priority={priority} />
      <span className={cn('truncate', priority === 'none' && 'text-faint-foreground')}>
        {cell.meta.page.t(($) => $.priority[priority])}
      </span>
    </>,
  )
}

/**
 * A component, unlike the renderers, because it calls a hook. The renderers run inside the body
 * cell and reach this point only for some issues, so a hook called there directly would break
 * React's fixed order of hooks. The hover card is off while controls are deferred.
 */
function Person({ type, id, meta }: { type: ActorType; id: string; meta: TableViewMeta }) {
  const controlsDeferred = useControlsDeferred()
  return (
    <>
      <ActorAvatar actorType={type} actorId={id} size="xs" enableHoverCard={!controlsDeferred} profileLink={false} />
      <span className="truncate">{meta.page.getActorName(type, id)}</span>
    </>
  )
}

function assigneeCell(cell: CellProps) {
  const { assignee_type: type, assignee_id: id } = cell.issue
  // An assignee needs both a type and an id. If one is missing, the cell counts as unassigned.
  return editable('assignee', cell, type && id ? <Person type={type} id={id} meta={cell.meta} /> : undefined)
}

function labelsCell(cell: CellProps) {
  // Missing labels are treated like an empty list, and both leave the cell without a value.
  const { labels = [] } = cell.issue
  return editable('labels', cell, labels.length > 0 ? <LabelChips labels={labels} max={MAX_LABELS} /> : undefined)
}

function projectCell(cell: CellProps) {
  // If `projectMap` has no entry for the issue's project id, the cell gets no value although the
  // issue has a project.
  const project = cell.meta.projectMap.get(cell.issue.project_id ?? '')
  return editable('project', cell, project && <IssueProjectChip project={project} className="text-label font-normal" />)
}

function startDateCell(cell: CellProps) {
  const { start_date: start } = cell.issue
  return editable('start_date', cell, start ? dayText(start, cell.meta.page.locale) : undefined)
}

function dueDateCell(cell: CellProps) {
  const { due_date: due, status } = cell.issue
  const { locale, today, statuses } = cell.meta.page
  const category = statuses.categoryOf(status)
  // Finished issues aren't marked as overdue.
  const isOpen = category !== 'done' && category !== 'closed'
  // The comparison is strict: an issue due today isn't marked, one that was due yesterday is.
  return editable(
    'due_date',
    cell,
    due ? <span className={cn(isOpen && due < today && 'text-destructive')}>{dayText(due, locale)}</span> : undefined,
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
  // No entry for the issue and an empty list both show the empty value.
  const pullRequests = meta.pullRequests[issue.id]
  if (!pullRequests?.length) return <EmptyValue meta={meta} />
  return (
    <span className="flex">
      <IssuePullRequestChips pullRequests={pullRequests} max={MAX_PULL_REQUESTS} />
    </span>
  )
}

/**
 * Needs both type and id, like the assignee. There is no cell picker around it, so the span sets
 * the layout.
 */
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
  // `translate="no"` keeps the browser's page translation from altering the identifier.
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
  // These are points in time that `dateOf` reduces to a day, while the start and due dates go to
  // `dayText` as they are.
  created_at: ({ issue, meta }) => dateOf(issue.created_at, meta),
  updated_at: ({ issue, meta }) => dateOf(issue.updated_at, meta),
  child_progress: childProgressCell,
  pull_requests: pullRequestsCell,
  creator: creatorCell,
}
