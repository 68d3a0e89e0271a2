import { useInfiniteQuery } from '@tanstack/react-query'
import { useCallback, useMemo } from 'react'
import type { IssueTableGroup, IssueTableGroupDescriptor, IssueTableQuery } from '../../../types/issue-table.ts'
import type { Issue } from '../../../types/issue.ts'
import type { BranchPagination } from '../branch-pagination.ts'
import { issueTableGroupsOptions } from '../table-options.ts'
import { branchDescriptors, issueMatchesDescriptor } from './group-membership.ts'
import { useBranchReader } from './use-branch-reader.ts'
import { usePaginationOf } from './use-pagination-of.ts'
import { useSameList } from './use-same-list.ts'

export interface IssueGroupBranchesInput {
  wsId: string
  query: IssueTableQuery
  /** Any grouping except by status. */
  group: IssueTableGroup
  /** The visible cells of a compound group. Defaults to all of them. */
  secondaryValues?: readonly string[]
  /** Also loads groups that have no issues. */
  observeEmptyBranches?: boolean
  enabled: boolean
}

export interface IssueGroupBranches {
  enabled: boolean
  descriptors: readonly IssueTableGroupDescriptor[]
  issues: readonly Issue[]
  /** By the key of a group or cell. */
  pagination: ReadonlyMap<string, BranchPagination>
  total: number
  isLoading: boolean
  isRefreshing: boolean
  isError: boolean
  hasMoreGroups: boolean
  isLoadingMoreGroups: boolean
  loadMoreGroups: () => void
  retryGroups: () => void
}

const noDescriptors: IssueTableGroupDescriptor[] = []

/** Loads the issues of a page by group. A group is loaded when a view requests its rows. */
export function useIssueGroupBranches({
  wsId: ws,
  query,
  group,
  secondaryValues,
  observeEmptyBranches = false,
  enabled,
}: IssueGroupBranchesInput): IssueGroupBranches {
  const catalog = useInfiniteQuery({ ...issueTableGroupsOptions(ws, query, group), enabled })
  const { data, isPending, isFetching, isError, hasNextPage, isFetchingNextPage, fetchNextPage, refetch } = catalog
  const pages = enabled ? data?.pages : undefined
  const descriptors = useMemo(() => pages?.flatMap(({ groups }) => groups) ?? noDescriptors, [pages])

  const owners = useMemo(() => branchDescriptors(descriptors, secondaryValues), [descriptors, secondaryValues])
  const branches = useMemo(() => {
    const primaries = new Map(descriptors.flatMap((lane) => lane.secondary_groups?.map(({ key }) => [key, lane]) ?? []))
    const isByCategory = group.kind === 'compound' && group.secondary === 'status_category'
    return owners.map((descriptor) => ({
      key: descriptor.key,
      belongs: (issue: Issue) => issueMatchesDescriptor(issue, descriptor, primaries.get(descriptor.key), isByCategory),
    }))
  }, [descriptors, owners, group])
  const plan = useMemo(
    () => (enabled ? { ws, query, group, branches, startsAtOnce: false } : null),
    [enabled, ws, query, group, branches],
  )
  const { reader, branches: read } = useBranchReader(plan)
  const paginationOf = usePaginationOf(reader)
  const keep = useSameList<Issue>()

  const loadMoreGroups = useCallback(() => {
    if (hasNextPage && !isFetchingNextPage) void fetchNextPage()
  }, [hasNextPage, isFetchingNextPage, fetchNextPage])
  const retryGroups = useCallback(() => void refetch(), [refetch])

  return useMemo(() => {
    const shown = owners.flatMap(({ key }) => read.get(key) ?? [])
    const issues = keep(shown.flatMap(({ rows }) => rows))
    const pagination = new Map(
      owners.map(({ key, count }) => [key, paginationOf(key, read.get(key), count, count > 0 || observeEmptyBranches)]),
    )
    const isBusy = isFetching || shown.some((branch) => branch.isLoading || branch.isFetching)
    return {
      enabled,
      descriptors,
      issues,
      pagination,
      total: pages?.[0]?.total ?? issues.length,
      isLoading: enabled && isPending,
      isRefreshing: enabled && !isPending && isBusy,
      isError: enabled && (isError || shown.some((branch) => branch.isError)),
      hasMoreGroups: enabled && hasNextPage,
      isLoadingMoreGroups: isFetchingNextPage,
      loadMoreGroups,
      retryGroups,
    }
  }, [
    owners,
    read,
    keep,
    observeEmptyBranches,
    paginationOf,
    enabled,
    descriptors,
    pages,
    isPending,
    isFetching,
    isError,
    hasNextPage,
    isFetchingNextPage,
    loadMoreGroups,
    retryGroups,
  ])
}
