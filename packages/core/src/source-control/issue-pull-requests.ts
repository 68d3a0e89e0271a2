import { queryOptions, useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { IssuePullRequestsResponse } from '../api/endpoints/source-control.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'

export const githubKeys = {
  /** The prefix of the entries of all issues. */
  allPullRequests: () => ['github', 'pull-requests', 'issue'] as const,
  pullRequests: (issueId: string) => ['github', 'pull-requests', 'issue', issueId] as const,
  /** The prefix of the entries of all workspaces. */
  allSummaries: () => ['github', 'pull-requests', 'summaries'] as const,
  summaries: (ws: string) => ['github', 'pull-requests', 'summaries', ws] as const,
}

/** The pull requests of one issue, with the server's latest snapshot of their checks. */
export const issuePullRequestsOptions = (issueId: string) =>
  queryOptions({
    queryKey: githubKeys.pullRequests(issueId),
    queryFn: () => api.listIssuePullRequests(issueId),
    enabled: issueId !== '',
    ...withoutEvents, // for changed checks
  })

/** The pull requests of a workspace by issue id, newest first. One request serves all rows of a list. */
export const issuePullRequestSummariesOptions = (ws: string) =>
  queryOptions({
    queryKey: githubKeys.summaries(ws),
    queryFn: () => api.getPullRequestSummaries(),
    enabled: ws !== '',
    staleTime: 30_000,
  })

/** A write whose response is the issue's new list of pull requests. */
function useWritePullRequests<Variables>(
  issueId: string,
  call: (variables: Variables) => Promise<IssuePullRequestsResponse | undefined>,
) {
  const client = useQueryClient()
  return useWorkspaceMutation(
    {
      mutationFn: call,
      onSuccess(response) {
        const key = githubKeys.pullRequests(issueId)
        if (response) writeEntry(client, key, response)
        else refresh(client, key)
        refresh(client, githubKeys.allSummaries())
      },
    },
    issueId,
  )
}

/** Links a pull request to an issue. Takes its address, or the id of one that was linked before. */
export const useLinkIssuePullRequest = (issueId: string) =>
  useWritePullRequests(issueId, (pullRequest: { url: string } | { pull_request_id: string }) =>
    api.linkIssuePullRequest(issueId, pullRequest),
  )

export const useUnlinkIssuePullRequest = (issueId: string) =>
  useWritePullRequests(issueId, (pullRequestId: string) => api.unlinkIssuePullRequest(issueId, pullRequestId))

/** Sets whether the issue keeps its status when its pull requests are merged. Pass true to keep it. */
export const useSetIssuePRAutoComplete = (issueId: string) =>
  useWritePullRequests(issueId, (disabled: boolean) => api.setIssuePRAutoComplete(issueId, disabled))
