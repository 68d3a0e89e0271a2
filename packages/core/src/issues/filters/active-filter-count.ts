import type { IssueDateFilter } from '../stores/view-state.ts'
import { FILTER_NONE_VALUE, NEGATABLE_FILTER_DIMENSIONS, simpleFieldValues } from './dimensions.ts'
import type { FilterDimension } from './dimensions.ts'
import type { IssueFilterFields } from './filter-fields.ts'
import { advancedFilterSignature, countAdvancedConditions } from './filter-tree.ts'
import { propertyFilterValueKey } from './property-filter.ts'
import type { IssueViewBaseline } from './view-baseline.ts'

export type CountedFilters = IssueFilterFields & { dateFilter?: IssueDateFilter | null }

/** Whether the value belongs to the fixed filters of the open built-in view. */
export function isValueFixed(baseline: IssueViewBaseline | null, dimension: FilterDimension, value: string): boolean {
  if (!baseline) return false
  if (dimension === 'relation') return baseline.relation.size > 0
  if (value === FILTER_NONE_VALUE && dimension === 'assignee') return baseline.includeNoAssignee
  if (value === FILTER_NONE_VALUE && dimension === 'project') return baseline.includeNoProject
  return baseline[dimension].has(value)
}

/**
 * The number of filters that a person has set in addition to those of the open built-in view. Each rule of a tree
 * counts.
 */
export function getActiveFilterCount(filters: CountedFilters, baseline: IssueViewBaseline | null = null): number {
  const isBeyond = (dimension: FilterDimension) => {
    const isSameSide = baseline?.negated.has(dimension) === filters.negatedFilters.includes(dimension)
    const fixed = new Set(isSameSide && baseline ? simpleFieldValues(baseline.raw, dimension) : [])
    return simpleFieldValues(filters, dimension).some((value) => !fixed.has(value))
  }
  const { advancedFilter: tree } = filters
  const isTreeFixed = baseline && advancedFilterSignature(tree) === advancedFilterSignature(baseline.raw.advancedFilter)
  const properties = Object.entries(filters.propertyFilters).filter(([id, members]) =>
    members.some((member) => !baseline?.property.get(id)?.has(propertyFilterValueKey(member))),
  )
  const flags = [
    Boolean(filters.dateFilter),
    filters.agentRunningFilter && !baseline?.agentRunning,
    filters.agentIdleFilter && !baseline?.agentIdle,
    filters.unreadFilter && !baseline?.unread,
  ]
  return (
    NEGATABLE_FILTER_DIMENSIONS.filter(isBeyond).length +
    (isTreeFixed ? 0 : countAdvancedConditions(tree)) +
    properties.length +
    flags.filter(Boolean).length
  )
}
