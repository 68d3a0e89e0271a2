import type { StoreApi } from 'zustand'
import type { ActorRef } from '../../types/actor.ts'
import type { IssueTableGroup } from '../../types/issue-table.ts'
import type { FilterDimension } from '../filters/dimensions.ts'
import { emptyFilterFields, type IssueFilterFields } from '../filters/filter-fields.ts'
import type { FilterGroup, PropertyField } from '../filters/filter-tree.ts'
import type { PropertyFilterMember } from '../filters/property-filter.ts'
import type { IssueViewBaseline } from '../filters/view-baseline.ts'

export const VIEW_MODES = ['board', 'list', 'table', 'gantt', 'swimlane'] as const
export const GANTT_ZOOMS = ['day', 'week', 'month'] as const
export const SWIMLANE_GROUPINGS = ['parent', 'project', 'assignee'] as const
export const SORT_FIELDS = [
  'position',
  'status',
  'priority',
  'start_date',
  'due_date',
  'created_at',
  'updated_at',
  'title',
] as const

export type IssueViewMode = (typeof VIEW_MODES)[number]
export type GanttZoom = (typeof GANTT_ZOOMS)[number]
export type SwimlaneGrouping = (typeof SWIMLANE_GROUPINGS)[number]
export type IssueSortField = (typeof SORT_FIELDS)[number] | PropertyField
export type SortDirection = 'asc' | 'desc'
export type IssueGrouping = 'status' | 'assignee' | 'project' | PropertyField
export type TableGrouping = Exclude<IssueTableGroup['kind'], 'property' | 'compound'> | PropertyField

export type CardProperty =
  | 'priority'
  | 'description'
  | 'assignee'
  | 'startDate'
  | 'dueDate'
  | 'project'
  | 'childProgress'
  | 'labels'
  | 'pullRequests'

export interface IssueDateFilter {
  field: 'created_at' | 'updated_at'
  /** The first or last day of the range, because `from` can be later than `to`. Both days are included. */
  from: string
  to: string
}

export interface TableColumn {
  key: string
  width?: number
}

/** The version of a saved view from which a page's settings started. */
export interface SavedViewStart {
  revision: number
  /** The serialised definition. The revision also changes when somebody only renames the view. */
  definition: string
}

/** All view settings of one page of issues. */
export interface IssueViewState extends IssueFilterFields {
  /** Null on pages that don't belong to a saved view. */
  startedFrom: SavedViewStart | null
  dateFilter: IssueDateFilter | null
  viewMode: IssueViewMode
  /** The grouping of board columns and list sections. */
  grouping: IssueGrouping
  sortBy: IssueSortField
  sortDirection: SortDirection
  /** The last direction that was selected for each field. */
  sortDirections: Record<string, SortDirection>
  cardProperties: Record<string, boolean>
  cardPropertyIds: string[]
  showSubIssues: boolean
  listCollapsedStatuses: string[]
  hiddenStatuses: string[]
  ganttZoom: GanttZoom
  ganttShowCompleted: boolean
  swimlaneGrouping: SwimlaneGrouping
  swimlaneOrders: Record<SwimlaneGrouping, string[]>
  collapsedSwimlanes: Record<SwimlaneGrouping, string[]>
  /** The title is always the first column. */
  tableColumns: TableColumn[]
  tableSearch: string
  tableGrouping: TableGrouping
  tableCollapsedGroups: string[]
  tableCollapsedParents: string[]
  tableHierarchy: boolean
  tableCalculation: string
}

export interface IssueViewStoreActions {
  setViewMode: (mode: IssueViewMode) => void
  setGrouping: (grouping: IssueGrouping) => void
  setGanttZoom: (zoom: GanttZoom) => void
  toggleGanttShowCompleted: () => void

  toggleStatusFilter: (key: string) => void
  togglePriorityFilter: (key: string) => void
  toggleProjectFilter: (id: string) => void
  toggleProjectStatusFilter: (status: string) => void
  toggleLabelFilter: (id: string) => void
  toggleRelationFilter: (relation: string) => void
  toggleDueDateFilter: (bucket: string) => void
  toggleAssigneeFilter: (actor: ActorRef) => void
  toggleCreatorFilter: (actor: ActorRef) => void
  toggleNoAssignee: () => void
  toggleNoProject: () => void
  setFilterNegated: (dimension: FilterDimension, negated: boolean) => void
  togglePropertyFilter: (propertyId: string, member: PropertyFilterMember) => void
  setPropertyFilterValues: (propertyId: string, members: PropertyFilterMember[]) => void
  setDateFilter: (filter: IssueDateFilter | null) => void
  toggleAgentRunningFilter: () => void
  toggleAgentIdleFilter: () => void
  toggleUnreadFilter: () => void
  setAdvancedFilter: (tree: FilterGroup | null) => void
  enterAdvancedFilter: () => void
  /** Does nothing if the tree can't be expressed as simple filters. */
  exitAdvancedFilter: () => void
  /** Removes all filters and the date range, except for the filters of the given built-in view. */
  clearFilters: (baseline?: IssueViewBaseline | null) => void
  /** Doesn't change the date range. */
  resetFiltersTo: (snapshot: Partial<IssueFilterFields>) => void
  /** Expects a dimension, or "property:" and an id. */
  clearFilterDimension: (dimension: string) => void

  setSortBy: (field: IssueSortField) => void
  setSortDirection: (direction: SortDirection) => void
  toggleCardProperty: (key: CardProperty) => void
  toggleCardPropertyId: (propertyId: string) => void
  toggleShowSubIssues: () => void
  hideStatus: (key: string) => void
  showStatus: (key: string) => void
  toggleListCollapsed: (key: string) => void

  setSwimlaneGrouping: (grouping: SwimlaneGrouping) => void
  /** The lane order of the current grouping. */
  setSwimlaneOrder: (order: string[]) => void
  toggleSwimlaneCollapsed: (laneKey: string) => void

  toggleTableColumn: (key: string) => void
  reorderTableColumn: (active: string, over: string) => void
  setTableColumnWidth: (key: string, width?: number) => void
  setTableSearch: (search: string) => void
  setTableGrouping: (grouping: TableGrouping) => void
  setTableCalculation: (name: string) => void
  toggleTableHierarchy: () => void
  toggleTableGroupCollapsed: (groupKey: string) => void
  toggleTableParentCollapsed: (issueId: string) => void
}

export type IssueViewStoreState = IssueViewState & IssueViewStoreActions
export type IssueViewStore = StoreApi<IssueViewStoreState>

export const DEFAULT_CARD_PROPERTIES: Record<CardProperty, boolean> = {
  priority: true,
  description: false,
  assignee: true,
  startDate: false,
  dueDate: true,
  project: true,
  childProgress: true,
  labels: true,
  pullRequests: true,
}
/** Cancelled issues are hidden by default. */
export const DEFAULT_HIDDEN_STATUSES: readonly string[] = ['cancelled']
export const DEFAULT_TABLE_COLUMNS: readonly TableColumn[] = [
  { key: 'title' },
  { key: 'status' },
  { key: 'priority' },
  { key: 'assignee' },
  { key: 'labels' },
  { key: 'project' },
  { key: 'due_date' },
]

const lanes = () => ({ parent: [], project: [], assignee: [] })

/** Creates new lists and records on each call, so that stores never share them. */
export const defaultViewState = (): IssueViewState => ({
  ...emptyFilterFields(),
  startedFrom: null,
  dateFilter: null,
  viewMode: 'board',
  grouping: 'status',
  sortBy: 'updated_at',
  sortDirection: 'desc',
  sortDirections: { updated_at: 'desc' },
  cardProperties: { ...DEFAULT_CARD_PROPERTIES },
  cardPropertyIds: [],
  showSubIssues: true,
  listCollapsedStatuses: [],
  hiddenStatuses: [...DEFAULT_HIDDEN_STATUSES],
  ganttZoom: 'week',
  ganttShowCompleted: false,
  swimlaneGrouping: 'assignee',
  swimlaneOrders: lanes(),
  collapsedSwimlanes: lanes(),
  tableColumns: DEFAULT_TABLE_COLUMNS.map((column) => ({ ...column })),
  tableSearch: '',
  tableGrouping: 'none',
  tableCollapsedGroups: [],
  tableCollapsedParents: [],
  tableHierarchy: true,
  tableCalculation: 'none',
})
