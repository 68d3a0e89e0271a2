/*
 * Draws the bottom row of a card: the assignee on the left, and dates, sub-issue progress or the
 * time of the last update on the right. CardMeta first works out which parts are both switched on
 * in the view and present on the issue, and draws nothing if there are none. With `onUpdate` each
 * date and the assignee become the button of a picker; without it they are plain content. Day and
 * Assignee make that choice.
 */
import type { ReactNode } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { IssueDay } from '../bits/issue-day.tsx'
import { SubIssueProgress } from '../bits/sub-issue-progress.tsx'
import { AssigneePicker } from '../pickers/assignee-picker.tsx'
import { DueDatePicker, StartDatePicker } from '../pickers/issue-date-pickers.tsx'
import { CardControl } from './card-control.tsx'
import type { CardRowProps } from './card-face.tsx'

/** Who has it, and by when. */
export function CardMeta({ issue, facts: { page }, childProgress, onUpdate }: CardRowProps) {
  const { shows, t, timeAgo } = page
  // Each of these four holds the value itself or something falsy, so `start` and `due` go straight
  // to the pickers as strings.
  const assignee = shows.assignee && issue.assignee_type && issue.assignee_id
  const start = shows.startDate && issue.start_date
  const due = shows.dueDate && issue.due_date
  const progress = shows.childProgress && childProgress
  if (!assignee && !start && !due && !progress) return null
  // The name has room only while no date is shown. An assignee alone gets avatar, name and time of
  // update; with progress the name stays and the time gives way; with a due date only the avatar
  // is left of the three.
  const hasName = assignee && !start && !due
  return (
    <div className="flex min-h-5 items-center gap-2 text-caption text-muted-foreground">
      {assignee && <Assignee {...{ issue, page, onUpdate }} withName={Boolean(hasName)} />}
      <span className="ml-auto flex flex-none items-center gap-2">
        {start && (
          <Day
            picker={
              onUpdate &&
              ((trigger) => (
                <StartDatePicker
                  startDate={start}
                  onUpdate={onUpdate}
                  tooltip={t(($) => $.detail.prop_start_date)}
                  triggerRender={trigger}
                />
              ))
            }
          >
            <IssueDay kind="start" day={start} page={page} />
          </Day>
        )}
        {due && (
          <Day
            picker={
              onUpdate &&
              ((trigger) => (
                <DueDatePicker
                  dueDate={due}
                  onUpdate={onUpdate}
                  tooltip={t(($) => $.detail.prop_due_date)}
                  triggerRender={trigger}
                />
              ))
            }
          >
            <IssueDay kind="due" day={due} page={page} />
          </Day>
        )}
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

interface DayProps {
  /**
   * Gets the finished button and returns a picker that uses it as its trigger. Undefined where the
   * card can't be edited.
   */
  picker: ((trigger: React.ReactElement) => ReactNode) | undefined
  children: ReactNode
}

/**
 * The date is the same in both cases; only the button and the CardControl around it depend on the
 * picker.
 */
const Day = ({ picker, children }: DayProps) =>
  picker ? (
    <CardControl className="flex">
      {picker(
        <button type="button" className="rounded-xs">
          {children}
        </button>,
      )}
    </CardControl>
  ) : (
    children
  )

function Assignee({
  issue: { assignee_type: type, assignee_id: id },
  page,
  withName,
  onUpdate,
}: Pick<CardRowProps, 'issue' | 'onUpdate'> & { page: CardRowProps['facts']['page']; withName: boolean }) {
  // CardMeta has checked both already, but that doesn't narrow the issue's types in here.
  if (!type || !id) return null
  const shown = (
    <>
      <ActorAvatar actorType={type} actorId={id} size="sm" enableHoverCard profileLink={false} />
      {withName && <span className="truncate">{page.getActorName(type, id)}</span>}
    </>
  )
  // Read-only cards get a span with the same layout classes, so the row looks alike whether or not
  // it can be edited.
  if (!onUpdate) return <span className="flex min-w-0 items-center gap-1.5">{shown}</span>
  return (
    <CardControl className="flex min-w-0">
      <AssigneePicker
        assigneeType={type}
        assigneeId={id}
        onUpdate={onUpdate}
        align="start"
        triggerRender={
          <button type="button" className="flex min-w-0 items-center gap-1.5 rounded-xs">
            {shown}
          </button>
        }
      />
    </CardControl>
  )
}
