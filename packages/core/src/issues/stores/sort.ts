import type { IssueSortField, SortDirection } from './view-state.ts'

/** The direction that lists the latest changes, the highest priority or the soonest date first. */
export const defaultSortDirection = (field: string): SortDirection =>
  field === 'created_at' || field === 'updated_at' ? 'desc' : 'asc'

/** The manual order has only one direction, because drop positions depend on it. */
export const normalizeSort = (sortBy: IssueSortField, sortDirection: SortDirection) => ({
  sortBy,
  sortDirection: sortBy === 'position' ? ('asc' as const) : sortDirection,
})
