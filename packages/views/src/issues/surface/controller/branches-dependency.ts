import type { IssueGroupBranches } from '@quorvel/core/issues/surface/branches/use-issue-group-branches.ts'
import type { IssueStatusBranches } from '@quorvel/core/issues/surface/branches/use-issue-status-branches.ts'
import { filterDependencyState, type FilterDependency } from '@quorvel/core/issues/surface/filter-dependency.ts'

interface Sources {
  statuses: IssueStatusBranches
  visibleStatuses: readonly string[]
  counts: { isError: boolean; refetch: () => unknown }
  groups: IssueGroupBranches
}

/**
 * Reports an error only if nothing at all could be loaded. If some columns have loaded, each failed column shows its
 * own retry button.
 */
export function branchesDependency({ statuses, visibleStatuses, counts, groups }: Sources): FilterDependency {
  const pages = visibleStatuses.flatMap((key) => statuses.pagination.get(key) ?? [])
  const haveStatusesFailed = counts.isError && !statuses.isTotalKnown && pages.every(({ isError }) => isError)
  const haveGroupsFailed = groups.isError && groups.descriptors.length === 0
  const retry = () => {
    void counts.refetch()
    for (const page of pages) page.retry()
  }
  return filterDependencyState(true, [
    { data: statuses.enabled && haveStatusesFailed ? undefined : true, isError: true, refetch: retry },
    { data: groups.enabled && haveGroupsFailed ? undefined : true, isError: true, refetch: groups.retryGroups },
  ])
}
