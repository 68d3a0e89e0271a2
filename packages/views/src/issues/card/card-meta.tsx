import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { IssueDay } from '../chips/issue-day.tsx'
import { SubIssueProgress } from '../chips/sub-issue-progress.tsx'
import { issueFields } from '../fields/issue-fields.ts'
import type { CardRowProps } from './card-face.tsx'
import { CardPicker } from './card-picker.tsx'

/** The last row of a card, with the assignee and the dates. */
export function CardMeta(row: CardRowProps) {
  const { issue, childProgress } = row
  const { shows, t, timeAgo } = row.facts.page
  const hasAssignee = shows.assignee && Boolean(issue.assignee_type && issue.assignee_id)
  const start = shows.startDate && issue.start_date
  const due = shows.dueDate && issue.due_date
  const progress = shows.childProgress && childProgress
  if (!hasAssignee && !start && !due && !progress) return null
  // If there are dates, only the assignee's avatar is shown, because there is no space for the name.
  const hasName = hasAssignee && !start && !due
  return (
    <div className="flex min-h-5 items-center gap-2 text-caption text-muted-foreground">
      {hasAssignee && <Assignee {...row} withName={hasName} />}
      <span className="ml-auto flex flex-none items-center gap-2">
        {start && <Day {...row} field="start_date" day={start} />}
        {due && <Day {...row} field="due_date" day={due} />}
        {progress && <SubIssueProgress {...progress} />}
        {hasName && !progress && (
          <span className="text-faint-foreground">
            {t(($) => $.card.updated_ago, { time: timeAgo(issue.updated_at) })}
          </span>
        )}
      </span>
    </div>
  )
}

function Assignee({ issue, facts: { page }, onUpdate, withName }: CardRowProps & { withName: boolean }) {
  const { assignee_type: type, assignee_id: id } = issue
  if (!type || !id) return null
  const shown = (
    <>
      <ActorAvatar actorType={type} actorId={id} size="sm" enableHoverCard profileLink={false} />
      {withName && <span className="truncate">{page.getActorName(type, id)}</span>}
    </>
  )
  const look = 'flex min-w-0 items-center gap-1.5'
  if (!onUpdate) return <span className={look}>{shown}</span>
  return (
    <CardPicker
      {...{ issue, onUpdate }}
      field="assignee"
      className="flex min-w-0"
      trigger={
        <button type="button" className={`${look} rounded-xs`}>
          {shown}
        </button>
      }
    />
  )
}

interface DayProps extends CardRowProps {
  field: 'start_date' | 'due_date'
  day: string
}

function Day({ issue, facts: { page }, onUpdate, field, day }: DayProps) {
  const shown = <IssueDay field={field} day={day} page={page} />
  if (!onUpdate) return shown
  return (
    <CardPicker
      {...{ issue, field, onUpdate }}
      tooltip={page.t(($) => $.detail[issueFields[field].label])}
      trigger={
        <button type="button" className="flex rounded-xs">
          {shown}
        </button>
      }
    />
  )
}
