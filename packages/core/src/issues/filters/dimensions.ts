import type { ActorRef } from '../../types/actor.ts'
import type { IssuePriority } from '../../types/issue.ts'
import { actorValue } from './actor-value.ts'
import type { PropertyFilters } from './property-filter.ts'

/** Dimensions with an "is" / "is not" switch, in display order. */
export const NEGATABLE_FILTER_DIMENSIONS = [
  'status',
  'priority',
  'assignee',
  'creator',
  'project',
  'projectStatus',
  'label',
  'relation',
  'dueDate',
] as const
export type FilterDimension = (typeof NEGATABLE_FILTER_DIMENSIONS)[number]

export const PRIORITY_DISPLAY_ORDER = ['urgent', 'high', 'medium', 'low', 'none'] as const satisfies IssuePriority[]
export const ISSUE_RELATION_FILTERS = ['blocked', 'subscribed', 'assigned', 'created', 'my_agents'] as const
export const DUE_DATE_FILTERS = ['none', 'overdue', 'today', 'this_week', 'next_7_days'] as const

/** The value for "no assignee" and "no project". */
export const FILTER_NONE_VALUE = 'none'

/** One selection for each dimension. An issue must match any value of each dimension. */
export interface SimpleFilterFields {
  statusFilters: string[]
  priorityFilters: string[]
  assigneeFilters: ActorRef[]
  includeNoAssignee: boolean
  creatorFilters: ActorRef[]
  projectFilters: string[]
  includeNoProject: boolean
  projectStatusFilters: string[]
  labelFilters: string[]
  relationFilters: string[]
  dueDateFilters: string[]
  /** Dimensions that are set to "is not". This has no effect without selected values. */
  negatedFilters: FilterDimension[]
  /** Properties without a selection have no entry. */
  propertyFilters: PropertyFilters
}

export const EMPTY_SIMPLE_FILTER_FIELDS: SimpleFilterFields = {
  statusFilters: [],
  priorityFilters: [],
  assigneeFilters: [],
  includeNoAssignee: false,
  creatorFilters: [],
  projectFilters: [],
  includeNoProject: false,
  projectStatusFilters: [],
  labelFilters: [],
  relationFilters: [],
  dueDateFilters: [],
  negatedFilters: [],
  propertyFilters: {},
}

/** The field that contains each dimension's selection. */
export const DIMENSION_LIST = {
  status: 'statusFilters',
  priority: 'priorityFilters',
  assignee: 'assigneeFilters',
  creator: 'creatorFilters',
  project: 'projectFilters',
  projectStatus: 'projectStatusFilters',
  label: 'labelFilters',
  relation: 'relationFilters',
  dueDate: 'dueDateFilters',
} as const satisfies Record<FilterDimension, keyof SimpleFilterFields>

/** The server's name for each dimension. */
export const DIMENSION_QUERY_KEY = {
  status: 'statuses',
  priority: 'priorities',
  assignee: 'assignees',
  creator: 'creators',
  project: 'project_ids',
  projectStatus: 'project_statuses',
  label: 'label_ids',
  relation: 'relations',
  dueDate: 'due_dates',
} as const satisfies Record<FilterDimension, string>

export const isFilterDimension = (name: unknown): name is FilterDimension =>
  NEGATABLE_FILTER_DIMENSIONS.includes(name as FilterDimension)

/** Converts a dimension's selection to the values of a condition. */
export function simpleFieldValues(
  fields: Omit<SimpleFilterFields, 'negatedFilters'>,
  dimension: FilterDimension,
): string[] {
  switch (dimension) {
    case 'assignee':
      return [...fields.assigneeFilters.map(actorValue), ...(fields.includeNoAssignee ? [FILTER_NONE_VALUE] : [])]
    case 'creator':
      return fields.creatorFilters.map(actorValue)
    case 'project':
      return [...fields.projectFilters, ...(fields.includeNoProject ? [FILTER_NONE_VALUE] : [])]
    default:
      return fields[DIMENSION_LIST[dimension]]
  }
}

export const filterDimensionHasSelection = (fields: SimpleFilterFields, dimension: string): boolean =>
  isFilterDimension(dimension) && simpleFieldValues(fields, dimension).length > 0

export const effectiveNegatedFilters = (fields: SimpleFilterFields): FilterDimension[] =>
  fields.negatedFilters.filter((dimension) => filterDimensionHasSelection(fields, dimension))
