import { filterDimensionHasSelection, NEGATABLE_FILTER_DIMENSIONS } from '../filters/dimensions.ts'
import type { IssueFilterFields } from '../filters/filter-fields.ts'
import { pruneAdvancedFilter } from '../filters/filter-tree.ts'
import type { IssueDateFilter } from '../stores/view-state.ts'

/** Whether any filter is set. Rules without a value don't count. */
export const hasFilters = (view: IssueFilterFields & { dateFilter: IssueDateFilter | null }): boolean =>
  NEGATABLE_FILTER_DIMENSIONS.some((dimension) => filterDimensionHasSelection(view, dimension)) ||
  Object.values(view.propertyFilters).some((members) => members.length > 0) ||
  pruneAdvancedFilter(view.advancedFilter) !== null ||
  view.dateFilter !== null ||
  view.agentRunningFilter ||
  view.agentIdleFilter ||
  view.unreadFilter
