import {
  BUILT_IN_STATUS_CATEGORY,
  BUILT_IN_STATUS_ORDER,
  isBuiltInIssueStatus,
  normalizeIssueStatusCategory,
  STATUS_ORDER,
} from '../issues/status-category.ts'
import type { IssueStatusCatalog } from './status-catalog.ts'
import { compareIssueStatusEntries } from './status-order.ts'

// Columns of boards and lists. Each status has its own column, even if several statuses share a category.

type ColumnCatalog = Pick<IssueStatusCatalog, 'statuses' | 'entryOf' | 'isLoaded' | 'isError'>

export type FilteredColumns = { state: 'pending' | 'error' } | { state: 'resolved'; columns: Set<string> }

/** The board columns that a status filter leaves visible. "pending" until the catalog of custom statuses has loaded. */
export function statusFilterColumns(statusFilters: readonly string[], catalog: ColumnCatalog): FilteredColumns {
  const columns = new Set<string>()
  for (const key of statusFilters) {
    if (isBuiltInIssueStatus(key)) columns.add(key)
    else if (catalog.isError) return { state: 'error' }
    else if (!catalog.isLoaded) return { state: 'pending' }
    else if (normalizeIssueStatusCategory(catalog.entryOf(key)?.category)) columns.add(key)
  }
  return { state: 'resolved', columns }
}

/** The keys of all status columns, in the order of the workflow. Also used to sort issues by status. */
export function statusColumnKeys(
  { statuses }: Pick<IssueStatusCatalog, 'statuses'>,
  includeArchived = false,
): string[] {
  const sorted = statuses.toSorted(compareIssueStatusEntries)
  const listed = new Set(statuses.map(({ key }) => key))
  return STATUS_ORDER.flatMap((category) => [
    ...BUILT_IN_STATUS_ORDER.filter((key) => BUILT_IN_STATUS_CATEGORY[key] === category && !listed.has(key)),
    ...sorted
      .filter((entry) => normalizeIssueStatusCategory(entry.category) === category)
      .filter(({ archived_at }) => includeArchived || !archived_at)
      .map(({ key }) => key),
  ])
}

/**
 * The columns that a board or list shows. A status that is selected in the filter is shown even if it is hidden or
 * archived.
 */
export function visibleStatusKeys(
  statusFilters: readonly string[],
  hiddenStatuses: readonly string[],
  catalog: ColumnCatalog,
  negated = false,
): string[] {
  const isShown = (key: string) => !hiddenStatuses.includes(key)
  if (negated && statusFilters.length > 0)
    return statusColumnKeys(catalog).filter((key) => isShown(key) && !statusFilters.includes(key))
  const filtered = statusFilters.length > 0 ? statusFilterColumns(statusFilters, catalog) : undefined
  if (filtered?.state === 'resolved') return statusColumnKeys(catalog, true).filter((key) => filtered.columns.has(key))
  return statusColumnKeys(catalog).filter(isShown)
}
