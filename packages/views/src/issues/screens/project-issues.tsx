/*
 * Shows one project's issues on an `IssueSurface` with a fixed project scope, and is the screen
 * here that also offers the "gantt" mode.
 */
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { useMemo } from 'react'
import { IssueSurface, type IssueSurfaceProps } from '../surface/issue-surface.tsx'
import { IssueViewHeader } from '../surface/issue-view-header.tsx'

const modes: IssueViewMode[] = ['board', 'list', 'table', 'swimlane', 'gantt']

/**
 * `allowCreate` isn't read here. It reaches the surface through the rest props, so leaving it out
 * keeps the surface's own default.
 */
interface ProjectIssuesProps extends Pick<IssueSurfaceProps, 'allowCreate'> {
  projectId: string
  title: string
}

/** The issues tab of a project's page. */
export function ProjectIssues({ projectId, title, ...props }: ProjectIssuesProps) {
  const scope = useMemo(() => ({ type: 'project', projectId }) as const, [projectId])
  return (
    <IssueSurface
      scope={scope}
      modes={modes}
      batchToolbar="list"
      renderHeader={(page) => <IssueViewHeader {...page} scope={scope} modes={modes} title={title} />}
      {...props}
    />
  )
}
