import { useMemo } from 'react'
import { statusColumnKeys } from '../../../issue-statuses/status-columns.ts'
import { useIssueStatuses } from '../../../issue-statuses/use-issue-statuses.ts'
import type { IssueTableFacets, IssueTableQuery } from '../../../types/issue-table.ts'
import type { Issue } from '../../../types/issue.ts'
import type { BranchPagination } from '../branch-pagination.ts'
import type { BranchPlan } from './branch-pages.ts'
import { usePaginationOf } from './use-pagination-of.ts'
import { useSameList } from './use-same-list.ts'
import { statusCountsFromFacets } from './status-counts.ts'
import { useBranchReader } from './use-branch-reader.ts'

export interface IssueStatusBranchesInput {
  wsId: string
  query: IssueTableQuery
  /** The statuses with a branch, in display order. */
  statuses: readonly string[]
  /** Includes the counts for the same query. */
  facets: IssueTableFacets | undefined
  facetsPending: boolean
  facetsFetching: boolean
  enabled: boolean
}

export interface IssueStatusBranches {
  enabled: boolean
  issues: readonly Issue[]
  /** By status key, for all statuses of the workspace including archived ones. */
  pagination: ReadonlyMap<string, BranchPagination>
  total: number
  isTotalKnown: boolean
  isLoading: boolean
  isRefreshing: boolean
}

const byStatus = { kind: 'status' } as const
const groupKeyOf = (status: string) => `status:${status}`

/** Describes how to load the issues of a query: with separate requests for each status. */
export const statusBranchPlan = (ws: string, query: IssueTableQuery, statuses: readonly string[]): BranchPlan => ({
  ws,
  query,
  group: byStatus,
  branches: statuses.map((key) => ({ key: groupKeyOf(key), belongs: ({ status }) => status === key })),
  startsAtOnce: true,
})

/** Loads the issues of a page by status. */
export function useIssueStatusBranches({
  wsId: ws,
  query,
  statuses,
  facets,
  facetsPending,
  facetsFetching,
  enabled,
}: IssueStatusBranchesInput): IssueStatusBranches {
  const catalog = useIssueStatuses(ws)
  const plan = useMemo(() => (enabled ? statusBranchPlan(ws, query, statuses) : null), [enabled, ws, query, statuses])
  const { reader, branches: read } = useBranchReader(plan)
  const paginationOf = usePaginationOf(reader)
  const keep = useSameList<Issue>()

  const { statuses: chosen, negate } = query.filters
  const counts = useMemo(
    () => statusCountsFromFacets(facets, catalog, chosen, negate?.includes('statuses')),
    [facets, catalog, chosen, negate],
  )
  const pagination = useMemo(
    () =>
      new Map(
        statusColumnKeys(catalog, true).map((key) => {
          const groupKey = groupKeyOf(key)
          return [key, paginationOf(groupKey, read.get(groupKey), counts.get(key))]
        }),
      ),
    [catalog, read, counts, paginationOf],
  )
  return useMemo(() => {
    const shown = statuses.flatMap((key) => read.get(groupKeyOf(key)) ?? [])
    const issues = keep(shown.flatMap(({ rows }) => rows))
    const isLoading = enabled && (facetsPending || shown.some((branch) => branch.isHeadLoading))
    return {
      enabled,
      issues,
      pagination,
      total: facets?.total ?? issues.length,
      isTotalKnown: facets !== undefined,
      isLoading,
      isRefreshing: enabled && !isLoading && (facetsFetching || shown.some((branch) => branch.isHeadFetching)),
    }
  }, [statuses, read, keep, pagination, enabled, facets, facetsPending, facetsFetching])
}
