import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { buildIssueStatusCatalog, type IssueStatusCatalog } from './status-catalog.ts'
import { issueStatusListOptions } from './status-list.ts'

/** The statuses of a workspace. The result keeps its identity until they change. */
export function useIssueStatuses(ws: string): IssueStatusCatalog {
  const { data, isPending, isError, refetch } = useQuery(issueStatusListOptions(ws))
  return useMemo(
    () => buildIssueStatusCatalog(data, { isPending, isError, retry: refetch }),
    [data, isPending, isError, refetch],
  )
}
