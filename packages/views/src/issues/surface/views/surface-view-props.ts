import type { ActiveIssueFilters } from '@quorvel/core/issues/filters/apply-issue-filters.ts'
import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { IssueTableQuery } from '@quorvel/core/types/issue-table.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { IssueViewProps } from './issue-view-props.ts'

/** What an exported table names beside its issues. */
export interface TableExportLookups {
  projectMap: ReadonlyMap<string, Project>
  childProgressMap: ReadonlyMap<string, ChildProgress>
}

/** For the lanes, which show their own counts whatever the status. */
export interface SwimLaneViewProps extends IssueViewProps {
  /** Filtered by everything but the status. */
  unfilteredIssues: readonly Issue[]
  activeFilters: ActiveIssueFilters
}

/** The table reads its rows by itself. */
export interface TableViewProps extends Pick<IssueViewProps, 'childProgressMap' | 'onCreateIssue'> {
  serverQuery: IssueTableQuery
  search: string
  onSearchChange: (search: string) => void
  onLoadedIssuesChange: (issues: readonly Issue[]) => void
  exportIssues: () => Promise<Issue[]>
  resolveExportLookups: (needs: { projects: boolean; childProgress: boolean }) => Promise<TableExportLookups>
}

/** Bars of the issues that have a date. */
export type GanttViewProps = Pick<IssueViewProps, 'issues' | 'projectMap'>

/** Each view takes of it what it needs. */
export type SurfaceViewProps = SwimLaneViewProps & TableViewProps
