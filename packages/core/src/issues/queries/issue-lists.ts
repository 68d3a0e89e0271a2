import { queryOptions } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueListParams } from '../../api/endpoints/issue-list-query.ts'
import { bucketIssues, flattenIssueBuckets, type BucketedIssueList } from '../cache/buckets.ts'
import { issueKeys } from '../keys.ts'

export type IssueListSort = Pick<IssueListParams, 'sort_by' | 'sort_direction'>
export type IssueListFilter = Omit<IssueListParams, 'limit' | 'offset'>

const FIRST_PAGE = 50

/** The first issues of a list, grouped by status category. All lookups by issue id share it. */
export async function fetchFirstPages(
  filter: IssueListFilter = {},
  sort: IssueListSort = {},
): Promise<BucketedIssueList> {
  const { issues } = await api.listIssues({ limit: FIRST_PAGE, ...sort, ...filter })
  return bucketIssues(issues)
}

/** Issues of the workspace, for chips, mentions and other lookups by id. Issue lists use table pages instead. */
export const issueListOptions = (ws: string) =>
  queryOptions({
    queryKey: issueKeys.listSorted(ws),
    queryFn: () => fetchFirstPages(),
    select: flattenIssueBuckets,
    enabled: ws !== '',
  })
