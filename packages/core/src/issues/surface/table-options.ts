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
 * Options of all table queries. There are no automatic retries, because each branch has a retry button. Queries can
 * contain thousands of ids and are hashed on every render, so pass the same object as long as nothing changes.
 */
const tableRead = { retry: false, queryKeyHashFn: hashQueryKey } as const

/**
 * One page of one branch. Each page has its own cache entry, so that a branch can discard the following pages when its
 * first page has changed.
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
    // A failed page is only refetched on request.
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
    // The groups of another grouping can't be placeholders: the server would reject requests for their rows, and views
    // would show their names.
    placeholderData: (held, before) =>
      before && hashQueryKey([before.queryKey.at(-1)]) === hashQueryKey([group]) ? held : undefined,
    ...tableRead,
  })

/** How many issues of a query each status has. */
export const issueStatusCountsOptions = (ws: string, query: IssueTableQuery) =>
  issueTableFacetsOptions(ws, { query, facets: [{ kind: 'status' }], include_total: true })

export const issueTableFacetsOptions = (ws: string, request: IssueTableFacetsRequest) =>
  queryOptions({
    queryKey: issueKeys.tableFacets(ws, request),
    queryFn: () => api.listIssueTableFacets(request),
    ...tableRead,
  })
