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
import { useIssueSurfaceSelectionApi, useIsIssueSelected } from '../surface/context/selection.tsx'
import { CLIPPED_TEXTS } from '../surface/facts/clipped-texts.ts'
import { useControlsDeferred } from '../surface/facts/scroll-motion.tsx'
import { useIssueFacts } from '../surface/facts/use-issue-facts.ts'
import { IssueAgentActivityIndicator } from '../../runs/issue-agent-activity-indicator.tsx'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { RowDetails } from './row-details.tsx'
import { RowValues } from './row-values.tsx'

export type RowParity = 'even' | 'odd'

/** For themes that tint every other row. */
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
  /** Others can't be put beside it. */
  disableSorting: boolean
}

/** The whole row is taken, wherever it holds no control. */
export const DraggableListRow = memo(function DraggableListRow({ disableSorting, ...row }: DraggableListRowProps) {
  return <ListRowContent {...row} marks={dragItem(row.issue.id, { isTarget: !disableSorting })} />
})

/** An issue on one line. */
function ListRowContent({ issue, parity, childProgress, project, marks }: ListRowProps & { marks?: DragMarks }) {
  const facts = useIssueFacts(issue.id)
  const isSelected = useIsIssueSelected(issue.id)
  const selection = useIssueSurfaceSelectionApi()
  const controlsDeferred = useControlsDeferred()
  const { page, activity, isPeeked, isCursor } = facts
  const { t, shows, actions } = page
  const row = { issue, facts, childProgress, project, controlsDeferred }
  return (
    <div
      {...marks}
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
      className={look}
      onContextMenu={(event) => actions.openMenu(issue, event)}
    >
      <span {...noDrag} className="flex size-4 flex-none items-center justify-center">
        {shows.priority && issue.priority !== 'none' && <PriorityIcon priority={issue.priority} />}
        {(!controlsDeferred || isSelected) && (
          <SelectionCheckbox
            label={t(($) => $.table.select_issue, { identifier: issue.identifier })}
            checked={isSelected}
            isReachable
            className={checkboxLook}
            onToggle={() => selection.getState().toggle(issue.id)}
          />
        )}
      </span>
      <AppLink
        {...actions.linkOf(issue)}
        className="flex h-full min-w-0 flex-1 items-center gap-2 outline-none in-data-dragged:pointer-events-none"
      >
        <span translate="no" className={identifierLook}>
          {issue.identifier}
        </span>
        {activity && (
          // In the room that every row leaves before its title.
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

/** What one sees of a row while the list rushes by. */
export const FastScrollRow = ({ issue }: Pick<ListRowProps, 'issue'>) => (
  <div className={look}>
    <span className={cn(identifierLook, 'ml-6')}>{issue.identifier}</span>
    <span className="ml-5.5 truncate text-body">{issue.title}</span>
  </div>
)

const identifierLook =
  'w-[max(3.625rem,calc(var(--identifier-length)*1ch))] flex-none font-mono text-caption text-faint-foreground'

/** Isolated, or the row would be laid out anew each time that it shows. */
const checkboxLook = cn('absolute isolate', revealInRow)

const look = cn(
  // Contained, or all rows are painted again when one of them comes or goes.
  'ml-2 flex contain-strict h-[var(--issue-row-height,2.25rem)] items-center gap-2 rounded-sm',
  'px-[calc(var(--issue-row-padding-x,1rem)-0.5rem)] select-none data-dragged:opacity-30',
  'hover:bg-surface-hover has-data-popup-open:bg-surface-hover data-popup-open:bg-surface-hover data-cursor:bg-surface-hover',
  'data-cursor:inset-ring data-cursor:inset-ring-ring',
  'has-[>a:focus-visible]:outline-2 has-[>a:focus-visible]:-outline-offset-2 has-[>a:focus-visible]:outline-ring',
  PEEKED_ROW_CLASS,
  CLIPPED_TEXTS,
  // Ticked neighbours join into one block.
  'data-[selected=true]:bg-surface-selected data-[selected=true]:has-[+[data-selected=true]]:rounded-b-none',
  '[[data-selected=true]+&]:data-[selected=true]:rounded-t-none',
)
