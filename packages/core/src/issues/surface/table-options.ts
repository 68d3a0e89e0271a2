import { infiniteQueryOptions, keepPreviousData, queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { hashQueryKey } from '../../cache/hash-query-key.ts'
import type {
  IssueTableFacetsRequest,
  IssueTableGroup,
  IssueTablePageRequest,
  IssueTableQuery,
} from '../../types/issue-table.ts'
import { issueKeys } from '../keys.ts'

const GROUPS_PER_PAGE = 100

/**
 * Nothing is tried again by itself: each branch offers that. A query can hold thousands of ids and is hashed on every render, so it
 * must be the same object as long as it says the same.
 */
const tableRead = { retry: false, queryKeyHashFn: hashQueryKey } as const

/**
 * One page of one branch. Each has an entry of its own, so that a branch whose first page has changed can drop the pages behind it
 * before they are read again.
 */
export const issueTableRowPageOptions = (ws: string, request: IssueTablePageRequest) => {
  const { query, group, group_key, hierarchy, parent_id, page } = request
  const branch = issueKeys.tableRows(ws, query, group, group_key, hierarchy.enabled, parent_id)
  return queryOptions({
    queryKey: [...branch, 'page', page.cursor],
    queryFn: () => api.listIssueTableRows(request),
    placeholderData: keepPreviousData,
    ...tableRead,
    retryOnMount: false,
    // A page that failed stays so until somebody asks for it again.
    refetchOnMount: ({ state }) => state.status !== 'error',
  })
}

export const issueTableGroupsOptions = (ws: string, query: IssueTableQuery, group: IssueTableGroup) =>
  infiniteQueryOptions({
    queryKey: issueKeys.tableGroups(ws, query, group),
    queryFn: ({ pageParam: cursor }) =>
      api.listIssueTableGroups({ query, group, page: { limit: GROUPS_PER_PAGE, cursor } }),
    initialPageParam: null as string | null,
    getNextPageParam: ({ next_cursor }) => next_cursor ?? undefined,
    placeholderData: keepPreviousData,
    ...tableRead,
  })

export const issueTableFacetsOptions = (ws: string, request: IssueTableFacetsRequest) =>
  queryOptions({
    queryKey: issueKeys.tableFacets(ws, request),
    queryFn: () => api.listIssueTableFacets(request),
    ...tableRead,
  })
