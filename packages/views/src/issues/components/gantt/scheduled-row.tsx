/*
 * Draws one row of the Gantt chart: a fixed cell with the issue's status, priority, identifier,
 * title, project and assignee, and next to it a track as wide as the whole timeline, in which
 * GanttBar draws the bar. The row takes the issue and the timeline as props and reads the rest,
 * such as status looks, links and the context menu, from the page facts.
 */
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { memo } from 'react'
import { ActorAvatar } from '../../../actors/actor-avatar.tsx'
import { AppLink } from '../../../navigation/app-link.tsx'
import { ProjectIcon } from '../../../projects/components/project-icon.tsx'
import { PEEKED_ROW_CLASS } from '../../peek/peek-marks.ts'
import { useIssueFacts } from '../bits/use-issue-facts.ts'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { StatusIcon } from '../glyphs/status-icon.tsx'
import { GanttBar } from './gantt-bar.tsx'
import { LEFT_COL_WIDTH, ROW_HEIGHT } from './gantt-sizes.ts'
import type { Timeline } from './gantt-timeline.ts'

interface ScheduledRowProps {
  issue: Issue
  /**
   * Its days and pixels per day set the width of the track. The row is memoized, so a new timeline
   * object renders it again even if the numbers are equal.
   */
  timeline: Timeline
}

/** An issue, and beside it the time that it takes. */
export const ScheduledRow = memo(function ScheduledRow({ issue, timeline }: ScheduledRowProps) {
  // Asked for by id, so the row can learn that it is peeked without a change of its props.
  const { page, isPeeked } = useIssueFacts(issue.id)
  const { statuses, actions } = page
  const { status, assignee_type: type, assignee_id: id } = issue
  // The left cell is sticky and has an opaque background, so the track slides under it when the
  // chart scrolls sideways. With 90 days at 20 px each, the track is 1800 px wide.
  return (
    <div
      data-peek-target={issue.id}
      data-menu-row
      className="group/row flex select-none"
      style={{ height: ROW_HEIGHT }}
      onContextMenu={(event) => actions.openMenu(issue, event)}
    >
      <AppLink
        {...actions.linkOf(issue)}
        data-peeked={isPeeked ? '' : undefined}
        className={`sticky left-0 z-10 flex flex-none items-center gap-2 border-r border-border bg-background pr-3 pl-4 group-hover/row:bg-surface-hover focus-inset ${PEEKED_ROW_CLASS}`}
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
        <span translate="no" className="w-14.5 flex-none truncate font-mono text-caption text-faint-foreground">
          {issue.identifier}
        </span>
        <span className="min-w-0 flex-1 truncate text-body">{issue.title}</span>
        {issue.project_id && <ProjectOf projectId={issue.project_id} />}
        {type && id && <ActorAvatar actorType={type} actorId={id} size="sm" enableHoverCard profileLink={false} />}
      </AppLink>
      <div className="relative flex-none" style={{ width: timeline.totalDays * timeline.dayPx }}>
        <GanttBar issue={issue} timeline={timeline} page={page} />
      </div>
    </div>
  )
})

/**
 * A component of its own, so that rows whose issue has no project don't subscribe to the project
 * list.
 */
function ProjectOf({ projectId }: { projectId: string }) {
  const { data } = useQuery(projectListOptions(useWorkspaceId()))
  // Undefined while the list is loading and when the project isn't in it; the row then shows no
  // icon.
  const project = data?.projects.find(({ id }) => id === projectId)
  return project && <ProjectIcon project={project} />
}
