import type { SidebarRequest } from '@quorvel/core/issues/surface/sidebar/row-requests.ts'
import { issueTableFacetsOptions } from '@quorvel/core/issues/surface/table-options.ts'
import type { IssueTableFacets, IssueTableFacetsRequest } from '@quorvel/core/types/issue-table.ts'
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

const totalOf = ({ total = 0 }: IssueTableFacets) => total

const EMPTY_COUNT_REQUEST: IssueTableFacetsRequest = {
  query: {
    scope: { kind: 'workspace' },
    filters: { include_sub_issues: true },
    sort: { field: 'position', direction: 'asc' },
  },
  facets: [],
  include_total: true,
}

const sidebarCountRequest = ({ table }: SidebarRequest): IssueTableFacetsRequest => ({
  ...EMPTY_COUNT_REQUEST,
  query: table,
})

/**
 * Returns how many issues a row of the sidebar would list. Requests only the count and not the list, because
 * `use-issue-in-tree.ts` takes every sidebar list with an observer for one that is visible.
 */
export function useListedCount(wsId: string, request: SidebarRequest | null | undefined, enabled: boolean): number {
  const isRead = enabled && Boolean(request)
  const counting = useMemo(() => (request ? sidebarCountRequest(request) : EMPTY_COUNT_REQUEST), [request])
  const { data = 0 } = useQuery({
    ...issueTableFacetsOptions(wsId, counting),
    enabled: isRead,
    select: totalOf,
    placeholderData: keepPreviousData,
  })
  return isRead ? data : 0
}
