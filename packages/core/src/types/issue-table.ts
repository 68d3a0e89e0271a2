import type { ActorRef, ActorType } from './actor.ts'
import type { Issue } from './issue.ts'

/** The issues that a table query covers. For "my", the server uses the current user. */
export type IssueTableScope =
  | { kind: 'workspace'; assignee_types?: ActorType[] }
  | { kind: 'project'; project_id: string; assignee_types?: ActorType[] }
  | { kind: 'my'; relation: 'assigned' | 'created' | 'involved' | 'any' }
  | { kind: 'assignee' | 'creator'; actor: ActorRef }

/** Filters that must all match. Filters without an effect are omitted. */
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
  /** The viewer's current day, YYYY-MM-DD, for comparing `due_dates`. */
  today?: string
  /** The keys of filters that are negated. */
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
  /** Null for the first page. */
  cursor: string | null
}

export interface IssueTablePageRequest {
  query: IssueTableQuery
  group: IssueTableGroup
  group_key: string | null
  /** If enabled, a page contains one level of the tree of sub-issues. */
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
  /** The number of rows in the whole branch. */
  total: number
  next_cursor: string | null
  /** Equal for all pages of the same query. */
  query_fingerprint: string
  group_key: string | null
  parent_id: string | null
}

export interface IssueTableGroupsRequest {
  query: IssueTableQuery
  group: IssueTableGroup
  page: PageRequest
}

/** "unavailable" means that the user may not see the value. */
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
  /** The number of rows in all groups. */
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
