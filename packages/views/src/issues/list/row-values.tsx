import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { dayText } from '../chips/issue-day.tsx'
import { IssueProjectChip } from '../chips/issue-project-chip.tsx'
import { CardControl } from '../card/card-control.tsx'
import { type EditableIssueField, issueFieldPickers } from '../fields/issue-field-pickers.tsx'
import type { RowCellProps } from './row-details.tsx'

/** The columns at the end of a row. Empty ones keep their width, so that the columns are aligned. */
export function RowValues({ issue, facts: { page }, project, controlsDeferred }: RowCellProps) {
  const { shows, locale, actions } = page
  const { start_date: start, due_date: due, assignee_type: type, assignee_id: id } = issue
  const { change } = actions
  const cell = (field: EditableIssueField, value: ReactNode) => {
    if (!change || controlsDeferred) return value
    return (
      <CardControl className="flex min-w-0">
        {issueFieldPickers[field](issue, {
          onUpdate: (patch: IssueUpdate) => change(issue, patch),
          align: 'end',
          triggerRender: (
            <button
              type="button"
              className="focus-inset -m-1 flex min-w-0 rounded-sm p-1 hover:bg-accent data-popup-open:bg-accent"
            >
              {value}
            </button>
          ),
        })}
      </CardControl>
    )
  }
  return (
    <>
      {shows.project && (
        <span className="ml-2.5 flex w-31 flex-none @max-4xl:hidden">
          {project && cell('project', <IssueProjectChip project={project} />)}
        </span>
      )}
      {shows.startDate && <span className={dayCell}>{start && cell('start_date', dayText(start, locale))}</span>}
      {shows.dueDate && <span className={dayCell}>{due && cell('due_date', dayText(due, locale))}</span>}
      {shows.assignee && (
        <span className="ml-2 flex w-5 flex-none">
          {type &&
            id &&
            cell(
              'assignee',
              <ActorAvatar
                actorType={type}
                actorId={id}
                size="sm"
                enableHoverCard={!controlsDeferred}
                profileLink={false}
              />,
            )}
        </span>
      )}
    </>
  )
}

/** Wide enough for a date such as "12月27日". */
const dayCell = cn(
  'flex w-13.5 flex-none justify-end text-caption whitespace-nowrap text-muted-foreground tabular-nums [&>*]:flex-none',
  '@max-lg:hidden',
)
