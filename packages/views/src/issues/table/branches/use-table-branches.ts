import type { TableGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import { useBranchReader } from '@quorvel/core/issues/surface/branches/use-branch-reader.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { issueTableGroupsOptions } from '@quorvel/core/issues/surface/table-options.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueTableGroupDescriptor, IssueTableQuery, IssueTableRowsPage } from '@quorvel/core/types/issue-table.ts'
import { useInfiniteQuery, useQueryClient } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import { rebaseServerBranchState, tableGroupSpec, withServerBranch, type ServerBranchState } from './server-branches.ts'

const ROWS_PER_PAGE = 100
const noGroups: IssueTableGroupDescriptor[] = []

interface TableBranchesInput {
  query: IssueTableQuery
  grouping: TableGrouping
  hierarchy: boolean
}

export type TableBranches = ReturnType<typeof useTableBranches>

/** Returns all rows that the table has loaded for its query. */
export function useTableBranches({ query, grouping, hierarchy }: TableBranchesInput) {
  const ws = useWorkspaceId()
  const group = useMemo(() => tableGroupSpec(grouping), [grouping])
  const usesServerGrouping = group.kind !== 'none'

  const structure = `${grouping} ${hierarchy}`
  const client = useQueryClient()
  // A table that is opened again has the same rows at once, so that its scroll position fits.
  const [stored, setStored] = useState<ServerBranchState | null>(() =>
    client
      .getQueriesData<IssueTableRowsPage>({ queryKey: [...issueKeys.tableAll(ws), 'rows', query, group] })
      .flatMap(([, page]) => (page && (hierarchy || page.parent_id === null) ? page : []))
      .reduce<ServerBranchState>((held, page) => withServerBranch(held, page.group_key, page.parent_id), {
        structure,
        branches: new Map(),
      }),
  )
  const state = rebaseServerBranchState(stored, structure, usesServerGrouping)
  if (state !== stored) setStored(state)

  const plan = useMemo(
    () => ({
      ws,
      query,
      group,
      hierarchy,
      branches: [...state.branches.values()],
      startsAtOnce: true,
      rowsPerPage: ROWS_PER_PAGE,
    }),
    [ws, query, group, hierarchy, state.branches],
  )
  const { reader, branches } = useBranchReader(plan)

  const catalog = useInfiniteQuery({ ...issueTableGroupsOptions(ws, query, group), enabled: usesServerGrouping })
  const { data, isPending, isError, hasNextPage, isFetchingNextPage, fetchNextPage, refetch } = catalog
  const pages = usesServerGrouping ? data?.pages : undefined
  const serverGroups = useMemo(() => pages?.flatMap(({ groups }) => groups) ?? noGroups, [pages])
  const actions = useMemo(
    () => ({
      activateServerBranch: (groupKey: string | null, parentId: string | null) =>
        setStored((held) => held && withServerBranch(held, groupKey, parentId)),
      loadNextServerBranchPage: (key: string) => reader.loadMore(key),
      retryServerBranch: (key: string) => reader.retry(key),
      fetchNextServerGroupPage: () => void fetchNextPage(),
      refetchServerGroups: () => void refetch(),
    }),
    [reader, fetchNextPage, refetch],
  )
  return useMemo(
    () => ({
      usesServerGrouping,
      branches,
      isRegistered: (key: string) => state.branches.has(key),
      serverGroups,
      isLoadingGroups: usesServerGrouping && isPending,
      hasGroupError: usesServerGrouping && isError,
      hasMoreGroups: usesServerGrouping && hasNextPage,
      isLoadingMoreGroups: isFetchingNextPage,
      actions,
    }),
    [
      usesServerGrouping,
      branches,
      state.branches,
      serverGroups,
      isPending,
      isError,
      hasNextPage,
      isFetchingNextPage,
      actions,
    ],
  )
}
