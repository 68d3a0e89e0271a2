import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { dragItem, noDrag, type DragMarks } from '@quorvel/ui/drag/marks.ts'
import { memo } from 'react'
import { revealInRow } from '../../layout/collection-list/reveal-in-row.ts'
import { SelectionCheckbox } from '../../layout/collection-list/selection-checkbox.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { PEEKED_ROW_CLASS } from '../peek/peek-marks.ts'
import { useIsIssueSelected } from '../surface/context/selection.tsx'
import { CLIPPED_TEXTS } from '../surface/facts/clipped-texts.ts'
import { useControlsDeferred } from '../surface/facts/scroll-motion.tsx'
import { useIssueFacts } from '../surface/facts/use-issue-facts.ts'
import { IssueAgentActivityIndicator } from '../../runs/issue-agent-activity-indicator.tsx'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { RowDetails } from './row-details.tsx'
import { RowValues } from './row-values.tsx'

export type RowParity = 'even' | 'odd'

/** Lets themes colour every second row. */
export const rowParity = (index: number): RowParity => (index % 2 === 0 ? 'even' : 'odd')

export interface ListRowProps {
  issue: Issue
  parity: RowParity
  childProgress: ChildProgress | undefined
  project: Project | undefined
}

export const ListRow = memo(function ListRow(row: ListRowProps) {
  return <ListRowContent {...row} />
})

interface DraggableListRowProps extends ListRowProps {
  /** Whether other rows can't be dropped next to this one. */
  disableSorting: boolean
}

/** The whole row is a drag handle, except for its controls. */
export const DraggableListRow = memo(function DraggableListRow({ disableSorting, ...row }: DraggableListRowProps) {
  return <ListRowContent {...row} marks={dragItem(row.issue.id, { isTarget: !disableSorting })} />
})

/** An issue as a single line. */
function ListRowContent({ issue, parity, childProgress, project, marks }: ListRowProps & { marks?: DragMarks }) {
  const facts = useIssueFacts(issue.id)
  const isSelected = useIsIssueSelected(issue.id)
  const controlsDeferred = useControlsDeferred()
  const { page, activity, isPeeked, isCursor } = facts
  const { t, shows, actions } = page
  const row = { issue, facts, childProgress, project, controlsDeferred }
  return (
    <div
      {...(actions.change && marks)}
      data-slot="issue-list-row"
      data-qv="issue-row"
      data-menu-row
      data-status={issue.status}
      data-priority={issue.priority}
      data-assignee-type={issue.assignee_type ?? 'none'}
      data-parity={parity}
      data-selected={isSelected}
      data-peek-target={issue.id}
      data-peeked={isPeeked ? '' : undefined}
      data-cursor={isCursor ? '' : undefined}
      className={rowClass}
      onContextMenu={(event) => actions.openMenu(issue, event)}
    >
      <span {...noDrag} className="flex size-4 flex-none items-center justify-center">
        {shows.priority && issue.priority !== 'none' && <PriorityIcon priority={issue.priority} />}
        {(!controlsDeferred || isSelected) && (
          <SelectionCheckbox
            label={t(($) => $.table.select_issue, { identifier: issue.identifier })}
            checked={isSelected}
            isReachable
            className={checkboxClass}
            onToggle={(isRange) => actions.handleIssueSelection(issue.id, isRange)}
          />
        )}
      </span>
      <AppLink
        {...actions.linkOf(issue)}
        className="flex h-full min-w-0 flex-1 items-center gap-2 outline-none in-data-dragged:pointer-events-none"
      >
        <span translate="no" className={identifierClass}>
          {issue.identifier}
        </span>
        {activity && (
          // The negative margins place the indicator in the gap before the title, so that the title doesn't move.
          <span className="-mr-5.5 -ml-1 grid w-4.5 flex-none place-items-center">
            <IssueAgentActivityIndicator activity={activity} page={page} compact />
          </span>
        )}
        <RowDetails {...row} />
        <RowValues {...row} />
      </AppLink>
    </div>
  )
}

/** A simplified row for fast scrolling. */
export const FastScrollRow = ({ issue }: Pick<ListRowProps, 'issue'>) => (
  <div className={rowClass}>
    <span className={cn(identifierClass, 'ml-6')}>{issue.identifier}</span>
    <span className="ml-5.5 truncate text-body">{issue.title}</span>
  </div>
)

const identifierClass =
  'w-[max(3.625rem,calc(var(--identifier-length)*1ch))] flex-none font-mono text-caption text-faint-foreground'

/** `isolate` avoids a new layout of the row each time the checkbox appears. */
const checkboxClass = cn('absolute isolate', revealInRow)

const rowClass = cn(
  // `contain` avoids repainting all rows when one of them is added or removed.
  'ml-2 flex contain-strict h-[var(--issue-row-height,2.25rem)] items-center gap-2 rounded-sm',
  'px-[calc(var(--issue-row-padding-x,1rem)-0.5rem)] select-none data-dragged:opacity-30',
  'hover:bg-surface-hover has-data-popup-open:bg-surface-hover data-popup-open:bg-surface-hover data-cursor:bg-surface-hover',
  'data-cursor:inset-ring data-cursor:inset-ring-ring',
  'has-[>a:focus-visible]:outline-2 has-[>a:focus-visible]:-outline-offset-2 has-[>a:focus-visible]:outline-ring',
  PEEKED_ROW_CLASS,
  CLIPPED_TEXTS,
  // Adjacent selected rows are joined to a block.
  'data-[selected=true]:bg-surface-selected data-[selected=true]:has-[+[data-selected=true]]:rounded-b-none',
  '[[data-selected=true]+&]:data-[selected=true]:rounded-t-none',
)
