import type { ActorRef, ActorType } from './actor.ts'
import type { Issue } from './issue.ts'

/** Which issues a table query ranges over. The server applies "my" to the caller. */
export type IssueTableScope =
  | { kind: 'workspace'; assignee_types?: ActorType[] }
  | { kind: 'project'; project_id: string; assignee_types?: ActorType[] }
  | { kind: 'my'; relation: 'assigned' | 'created' | 'involved' | 'any' }
  | { kind: 'assignee' | 'creator'; actor: ActorRef }

/** Conditions that must all hold. A key is left out unless it constrains something. */
export interface IssueTableFilters {
  statuses?: string[]
  priorities?: string[]
  assignees?: ActorRef[]
  include_no_assignee?: true
  creators?: ActorRef[]
  project_ids?: string[]
  include_no_project?: true
  project_statuses?: string[]
  label_ids?: string[]
  relations?: string[]
  due_dates?: string[]
  /** The viewer's day, YYYY-MM-DD, which `due_dates` are held against. */
  today?: string
  /** The keys above whose whole condition is turned round. */
  negate?: string[]
  advanced?: { match: string; children: unknown[] }
  properties?: Record<string, unknown[]>
  date?: { field: 'created_at' | 'updated_at'; start?: string; end?: string }
  working_issue_ids?: string[]
  working_only?: true
  idle_only?: true
  unread_issue_ids?: string[]
  include_sub_issues: boolean
}

export interface IssueTableQuery {
  scope: IssueTableScope
  filters: IssueTableFilters
  search?: string
  sort: { field: string; direction: 'asc' | 'desc' }
}

export type IssueTableGroup =
  | { kind: 'none' | 'status' | 'assignee' | 'project' }
  | { kind: 'property'; property_id: string }
  | { kind: 'compound'; primary: 'assignee' | 'project' | 'parent'; secondary: 'status' | 'status_category' }

interface PageRequest {
  limit: number
  /** Null asks for the first page. */
  cursor: string | null
}

export interface IssueTablePageRequest {
  query: IssueTableQuery
  group: IssueTableGroup
  group_key: string | null
  /** When enabled, a page lists one level of the tree of sub-issues. */
  hierarchy: { enabled: boolean }
  parent_id: string | null
  page: PageRequest
}

export interface IssueTableRow {
  issue: Issue
  direct_child_count: number
}

export interface IssueTableRowsPage {
  rows: IssueTableRow[]
  /** Rows of the whole branch. */
  total: number
  next_cursor: string | null
  /** The same on every page of one unchanged query. */
  query_fingerprint: string
  group_key: string | null
  parent_id: string | null
}

export interface IssueTableGroupsRequest {
  query: IssueTableQuery
  group: IssueTableGroup
  page: PageRequest
}

/** "unavailable" stands for a value that this reader can't be shown. */
type ValueState = 'unset' | 'value' | 'unavailable'

export type IssueTableGroupValue =
  | { kind: 'status'; status: string }
  | { kind: 'assignee'; actor: ActorRef | null }
  | { kind: 'project'; project_id: string | null }
  | {
      kind: 'parent'
      parent_id: string | null
      value_state: ValueState
      parent?: Pick<Issue, 'id' | 'identifier' | 'title' | 'status'>
    }
  | { kind: 'property'; property_id: string; value_state: ValueState; value?: unknown }

export interface IssueTableGroupDescriptor {
  key: string
  count: number
  value: IssueTableGroupValue
  /** The cells of a compound group. */
  secondary_groups?: IssueTableGroupDescriptor[]
}

export interface IssueTableGroupsPage {
  groups: IssueTableGroupDescriptor[]
  /** Rows of all groups. */
  total: number
  next_cursor: string | null
}

export type IssueTableFacetKind =
  | 'status'
  | 'priority'
  | 'assignee'
  | 'creator'
  | 'project'
  | 'label'
  | 'property'
  | 'working_agents'

export interface IssueTableFacetsRequest {
  query: IssueTableQuery
  facets: { kind: IssueTableFacetKind; property_id?: string }[]
  include_total: boolean
}

export interface IssueTableFacets {
  facets: { kind: IssueTableFacetKind; property_id?: string; values: { key: string; count: number }[] }[]
  total?: number
}
