import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueListParams } from '../../api/endpoints/issue-list-query.ts'
import { bucketIssues, flattenIssueBuckets, type BucketedIssueList } from '../cache/buckets.ts'
import { issueKeys } from '../keys.ts'

export type IssueListSort = Pick<IssueListParams, 'sort_by' | 'sort_direction'>
export type IssueListFilter = Omit<IssueListParams, 'limit' | 'offset'>

const FIRST_PAGE = 50

/** The first page of a list, by status category. All who look issues up by id share it. */
export async function fetchFirstPages(
  filter: IssueListFilter = {},
  sort: IssueListSort = {},
): Promise<BucketedIssueList> {
  const { issues } = await api.listIssues({ limit: FIRST_PAGE, ...sort, ...filter })
  return bucketIssues(issues)
}

/** Issues of the workspace for chips, mentions and other look-ups by id. The screens of issues read table pages instead. */
export const issueListOptions = (ws: string) =>
  queryOptions({
    queryKey: issueKeys.listSorted(ws),
    queryFn: () => fetchFirstPages(),
    select: flattenIssueBuckets,
    enabled: ws !== '',
  })

/** The same for the issues that concern the user. `scope` names the relation that `filter` asks for. */
export const myIssueListOptions = (ws: string, scope: string, filter: IssueListFilter, sort?: IssueListSort) =>
  queryOptions({
    queryKey: issueKeys.myListSorted(ws, scope, filter, sort),
    queryFn: () => fetchFirstPages(filter, sort),
    select: flattenIssueBuckets,
    enabled: ws !== '',
  })
