import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'

export const githubKeys = {
  pullRequests: (issueId: string) => ['github', 'pull-requests', 'issue', issueId] as const,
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
