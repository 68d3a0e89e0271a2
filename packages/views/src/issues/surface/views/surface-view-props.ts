import type { ActiveIssueFilters } from '@quorvel/core/issues/filters/apply-issue-filters.ts'
import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { IssueTableQuery } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { IssueViewProps } from './issue-view-props.ts'

/** Related data whose names and counts appear in an exported table. */
export interface TableExportLookups {
  projectMap: ReadonlyMap<string, Project>
  childProgressMap: ReadonlyMap<string, ChildProgress>
}

/** Props of the swimlanes, which count issues regardless of the status filter. */
export interface SwimLaneViewProps extends IssueViewProps {
  /** The issues with all filters applied except the status filter. */
  unfilteredIssues: readonly Issue[]
  activeFilters: ActiveIssueFilters
}

/** Props of the table, which loads its rows itself. */
export interface TableViewProps extends Pick<IssueViewProps, 'childProgressMap' | 'onCreateIssue'> {
  serverQuery: IssueTableQuery
  search: string
  onSearchChange: (search: string) => void
  onLoadedIssuesChange: (issues: readonly Issue[]) => void
  exportIssues: () => Promise<Issue[]>
  resolveExportLookups: (needs: { projects: boolean; childProgress: boolean }) => Promise<TableExportLookups>
}

/** Props of the Gantt chart. It shows a bar for each issue with a date. */
export type GanttViewProps = Pick<IssueViewProps, 'issues' | 'projectMap'> & Pick<TableViewProps, 'serverQuery'>

/** The props that a page passes to every view. Each view uses only some of them. */
export type SurfaceViewProps = SwimLaneViewProps & TableViewProps
