import type { IssueSortField, SortDirection } from './view-state.ts'

/** Latest changes first, most urgent first, soonest date first. */
export const defaultSortDirection = (field: string): SortDirection =>
  field === 'created_at' || field === 'updated_at' ? 'desc' : 'asc'

/** An order made by hand has one direction only: drops are placed by it. */
export const normalizeSort = (sortBy: IssueSortField, sortDirection: SortDirection) => ({
  sortBy,
  sortDirection: sortBy === 'position' ? ('asc' as const) : sortDirection,
})
