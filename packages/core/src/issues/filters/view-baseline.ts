import { actorFilterKey } from './actor-value.ts'
import type { FilterDimension } from './dimensions.ts'
import { emptyFilterFields, type IssueFilterFields, readFilterFields } from './filter-fields.ts'
import { propertyFilterValueKey } from './property-filter.ts'

/** A view's own filters, to tell them from filters that a person has added. */
export interface IssueViewBaseline extends Record<FilterDimension, ReadonlySet<string>> {
  includeNoAssignee: boolean
  includeNoProject: boolean
  negated: ReadonlySet<FilterDimension>
  agentRunning: boolean
  agentIdle: boolean
  unread: boolean
  /** By property id: the keys of its members. */
  property: ReadonlyMap<string, ReadonlySet<string>>
  /** The same filters in the page's format. */
  raw: IssueFilterFields
}

/** Reads the filters of a view's stored query, which can have the format of any version. */
export function baselineFromQuery(query: unknown): IssueViewBaseline {
  const raw = readFilterFields(query, emptyFilterFields())
  return {
    status: new Set(raw.statusFilters),
    priority: new Set(raw.priorityFilters),
    assignee: new Set(raw.assigneeFilters.map(actorFilterKey)),
    creator: new Set(raw.creatorFilters.map(actorFilterKey)),
    project: new Set(raw.projectFilters),
    projectStatus: new Set(raw.projectStatusFilters),
    label: new Set(raw.labelFilters),
    relation: new Set(raw.relationFilters),
    dueDate: new Set(raw.dueDateFilters),
    includeNoAssignee: raw.includeNoAssignee,
    includeNoProject: raw.includeNoProject,
    negated: new Set(raw.negatedFilters),
    agentRunning: raw.agentRunningFilter,
    agentIdle: raw.agentIdleFilter,
    unread: raw.unreadFilter,
    property: new Map(
      Object.entries(raw.propertyFilters).map(([id, members]) => [id, new Set(members.map(propertyFilterValueKey))]),
    ),
    raw,
  }
}
