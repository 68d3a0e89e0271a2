import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { memo } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { PEEKED_ROW_CLASS } from '../peek/peek-marks.ts'
import { useControlsDeferred } from '../surface/facts/scroll-motion.tsx'
import { useIssueFacts } from '../surface/facts/use-issue-facts.ts'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { StatusIcon } from '../glyphs/status-icon.tsx'
import { GanttBar, RushingBar } from './gantt-bar.tsx'
import { LEFT_COL_WIDTH, ROW_HEIGHT } from './gantt-sizes.ts'
import type { Timeline } from './gantt-timeline.ts'

interface ScheduledRowProps {
  issue: Issue
  project?: Project
  timeline: Timeline
}

/** A row of the chart, with the issue's title and its bar. */
export const ScheduledRow = memo(function ScheduledRow({ issue, project, timeline }: ScheduledRowProps) {
  const { page, isPeeked } = useIssueFacts(issue.id)
  const controlsDeferred = useControlsDeferred()
  const { statuses, actions } = page
  const { status, assignee_type: type, assignee_id: id } = issue
  return (
    <div
      data-peek-target={issue.id}
      data-menu-row
      className="group/row flex contain-layout select-none"
      style={{ height: ROW_HEIGHT }}
      onContextMenu={(event) => actions.openMenu(issue, event)}
    >
      <AppLink
        {...actions.linkOf(issue)}
        data-peeked={isPeeked ? '' : undefined}
        className={`${nameLook} pl-4 group-hover/row:bg-surface-hover group-data-popup-open/row:bg-surface-hover focus-inset ${PEEKED_ROW_CLASS}`}
        style={{ width: LEFT_COL_WIDTH }}
      >
        <StatusIcon
          status={status}
          category={statuses.categoryOf(status)}
          color={statuses.colorOf(status)}
          icon={statuses.iconOf(status)}
          className="size-3.5 flex-none"
        />
        <PriorityIcon priority={issue.priority} className="flex-none" />
        <span translate="no" className={identifierLook}>
          {issue.identifier}
        </span>
        <span className="min-w-0 flex-1 truncate text-body">{issue.title}</span>
        {project && <ProjectIcon project={project} />}
        <span className="flex w-5 flex-none">
          {type && id && (
            <ActorAvatar
              actorType={type}
              actorId={id}
              size="sm"
              enableHoverCard={!controlsDeferred}
              profileLink={false}
            />
          )}
        </span>
      </AppLink>
      <div className="relative flex-none" style={{ width: timeline.totalDays * timeline.dayPx }}>
        <GanttBar issue={issue} timeline={timeline} page={page} />
      </div>
    </div>
  )
})

/** A simplified row, which renders fast enough to be shown during fast scrolling. */
export const FastScrollRow = ({ issue, timeline }: ScheduledRowProps) => (
  <div className="flex" style={{ height: ROW_HEIGHT }}>
    <p className={`${nameLook} pl-15.5`} style={{ width: LEFT_COL_WIDTH }}>
      <span className={identifierLook}>{issue.identifier}</span>
      <span className="truncate text-body">{issue.title}</span>
    </p>
    <div className="relative">
      <RushingBar issue={issue} timeline={timeline} />
    </div>
  </div>
)

const nameLook = 'sticky left-0 z-10 flex flex-none items-center gap-2 border-r border-border bg-background pr-3'
const identifierLook = 'w-14.5 flex-none truncate font-mono text-caption text-faint-foreground'
