import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { useMemo } from 'react'
import { IssueSurface, type IssueSurfaceProps } from '../surface/issue-surface.tsx'

export const PROJECT_ISSUE_MODES: IssueViewMode[] = ['board', 'list', 'table', 'swimlane', 'gantt']

interface ProjectIssuesProps extends Pick<IssueSurfaceProps, 'renderHeader' | 'allowCreate'> {
  projectId: string
}

/** The issues of one project, for the project's own page. */
export function ProjectIssues({ projectId, ...props }: ProjectIssuesProps) {
  const scope = useMemo(() => ({ type: 'project', projectId }) as const, [projectId])
  return <IssueSurface scope={scope} modes={PROJECT_ISSUE_MODES} batchToolbar="list" {...props} />
}
