import type { SidebarRequest } from '@quorvel/core/issues/surface/sidebar/row-requests.ts'
import { issueTableFacetsOptions } from '@quorvel/core/issues/surface/table-options.ts'
import type { IssueTableFacets, IssueTableFacetsRequest } from '@quorvel/core/types/issue-table.ts'
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { NO_REQUEST } from '../../tree/sidebar-issue-list.tsx'

const totalOf = ({ total = 0 }: IssueTableFacets) => total

const countRequest = ({ table }: SidebarRequest): IssueTableFacetsRequest => ({
  query: table,
  facets: [],
  include_total: true,
})

/**
 * Returns how many issues a row of the sidebar would list. Requests only the count and not the list, because
 * `use-issue-in-tree.ts` takes every sidebar list with an observer for one that is visible.
 */
export function useListedCount(wsId: string, request: SidebarRequest | null | undefined, enabled: boolean): number {
  const isRead = enabled && Boolean(request)
  const counting = useMemo(() => countRequest(request ?? NO_REQUEST), [request])
  const { data = 0 } = useQuery({
    ...issueTableFacetsOptions(wsId, counting),
    enabled: isRead,
    select: totalOf,
    placeholderData: keepPreviousData,
  })
  return isRead ? data : 0
}
