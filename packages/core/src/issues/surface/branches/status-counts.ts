import { isBuiltInIssueStatus } from '../../status-category.ts'
import type { IssueStatusCatalog } from '../../../issue-statuses/status-catalog.ts'
import type { IssueTableFacets } from '../../../types/issue-table.ts'

/**
 * The number of issues for each status. The server counts all statuses regardless of the status filter, so the filter
 * is applied here.
 */
export function statusCountsFromFacets(
  facets: IssueTableFacets | undefined,
  catalog: Pick<IssueStatusCatalog, 'entryOf'>,
  selectedStatuses: readonly string[] = [],
  negated = false,
): Map<string, number> {
  const counted = facets?.facets.find(({ kind }) => kind === 'status')?.values ?? []
  const isChosen = (key: string) => selectedStatuses.length === 0 || selectedStatuses.includes(key) !== negated
  // An unknown status is skipped until the catalog includes it, so that no other column counts its issues.
  const isKnown = (key: string) => isBuiltInIssueStatus(key) || catalog.entryOf(key) !== undefined
  return new Map(counted.flatMap(({ key, count }) => (isChosen(key) && isKnown(key) ? [[key, count] as const] : [])))
}
