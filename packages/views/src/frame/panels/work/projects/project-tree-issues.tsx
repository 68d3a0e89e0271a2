import { issueStatusListOptions } from '@quorvel/core/issue-statuses/status-list.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import type { SidebarRequest } from '@quorvel/core/issues/surface/sidebar/row-requests.ts'
import type { IssueStatus } from '@quorvel/core/types/issue.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useMemo, type RefObject } from 'react'
import { prefetchRowIssues, RowIssues, type useTreeExpansion } from '../../tree/row-issues.tsx'
import { SidebarIssueList, type SidebarIssueListProps } from '../../tree/sidebar-issue-list.tsx'

type StatusRequest = (statuses: readonly IssueStatus[]) => SidebarRequest | null

interface ProjectTreeIssuesProps extends Pick<
  SidebarIssueListProps,
  'wsId' | 'source' | 'activeIssueId' | 'openIssueId'
> {
  expansion: ReturnType<typeof useTreeExpansion>
  /** The row's link or button. It gets the focus when the list is collapsed from inside. */
  control: RefObject<HTMLElement | null>
  /** Returns the request for the list. Must be a stable function, because a new one causes a new request. */
  request: StatusRequest
}

/** The collapsible issues below the row of a project. */
export const ProjectTreeIssues = ({ expansion, control, ...list }: ProjectTreeIssuesProps) => (
  <RowIssues {...expansion} control={control}>
    {(onCollapse) => <LoadedIssues {...list} id={expansion.listId} onCollapse={onCollapse} />}
  </RowIssues>
)

type LoadedIssuesProps = Omit<SidebarIssueListProps, 'params' | 'paramsError' | 'onRetry'> &
  Pick<ProjectTreeIssuesProps, 'request'>

/** A list whose request depends on the workspace's statuses. */
function LoadedIssues({ request, ...list }: LoadedIssuesProps) {
  const { statuses, isLoaded, isError, retry } = useIssueStatuses(list.wsId)
  const params = useMemo(() => (isLoaded ? request(statuses) : undefined), [isLoaded, request, statuses])
  return <SidebarIssueList {...list} params={params} paramsError={isError} onRetry={() => void retry()} />
}

/**
 * Returns a function that loads the first issues of a row in advance. Reads the statuses from the cache without
 * subscribing, because hundreds of rows use this hook.
 */
export function usePrefetchProjectIssues(wsId: string, source: string, request: StatusRequest): () => void {
  const cache = useQueryClient()
  return () => {
    const held = cache.getQueryData(issueStatusListOptions(wsId).queryKey)
    if (held) prefetchRowIssues(cache, wsId, source, request(held.statuses))
  }
}
