import { isBuiltInIssueStatus } from '../../status-category.ts'
import type { IssueStatusCatalog } from '../../../issue-statuses/status-catalog.ts'
import type { IssueTableFacets } from '../../../types/issue-table.ts'

/** How many issues each status has. The server counts every status whatever statuses are chosen, so the choice is applied here. */
export function statusCountsFromFacets(
  facets: IssueTableFacets | undefined,
  catalog: Pick<IssueStatusCatalog, 'entryOf'>,
  selectedStatuses: readonly string[] = [],
  negated = false,
): Map<string, number> {
  const counted = facets?.facets.find(({ kind }) => kind === 'status')?.values ?? []
  const isChosen = (key: string) => selectedStatuses.length === 0 || selectedStatuses.includes(key) !== negated
  // A status that the catalog has not heard of yet waits for it: no other column may count its issues.
  const isKnown = (key: string) => isBuiltInIssueStatus(key) || catalog.entryOf(key) !== undefined
  return new Map(counted.flatMap(({ key, count }) => (isChosen(key) && isKnown(key) ? [[key, count] as const] : [])))
}
