import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'

export const githubKeys = {
  pullRequests: (issueId: string) => ['github', 'pull-requests', 'issue', issueId] as const,
  summaries: (ws: string) => ['github', 'pull-requests', 'summaries', ws] as const,
}

/** The pull requests of one issue, with what the server last saw of their checks. */
export const issuePullRequestsOptions = (issueId: string) =>
  queryOptions({
    queryKey: githubKeys.pullRequests(issueId),
    queryFn: () => api.listIssuePullRequests(issueId),
    enabled: issueId !== '',
    // Checks move on without an event.
    staleTime: 30_000,
  })

/** The pull requests of all issues of a workspace, by issue and newest first: one request for a whole page of them. */
export const issuePullRequestSummariesOptions = (ws: string) =>
  queryOptions({
    queryKey: githubKeys.summaries(ws),
    queryFn: () => api.getPullRequestSummaries(),
    enabled: ws !== '',
    staleTime: 30_000,
  })
