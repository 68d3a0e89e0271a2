import { z } from 'zod'
import type { Http } from '../http.ts'
import { flag, lenient, listOf, maybe, number, record, text, textOrNull, texts } from './fields.ts'
import { callsOf, orElse, orFail, orUnknown } from './shapes.ts'

/** A pull request linked to an issue, with the last known state of its checks. */
export type PullRequest = z.infer<typeof PullRequestSchema>
export const PullRequestSchema = record({
  id: z.string(),
  number,
  title: text,
  /** "open", "draft", "merged" or "closed". */
  state: text,
  html_url: text,
  repo_owner: text,
  repo_name: text,
  author_login: text,
  additions: number,
  deletions: number,
  changed_files: number,
  merged_at: textOrNull,
  closed_at: textOrNull,
  /** "manual", "title" or "branch". */
  link_source: text,
  /** Whether the server knows the state of the checks. Older servers omit this field. */
  snapshot_available: maybe(z.boolean()),
  snapshot_stale: maybe(z.boolean()),
  snapshot_fetched_at: textOrNull,
  checks_rollup: textOrNull,
  checks_total: number,
  checks_passed: number,
  checks_failed: number,
  checks_running: maybe(z.number()),
  checks_pending: maybe(z.number()),
  failed_check_names: texts,
  checks_conclusion: textOrNull,
  mergeable: textOrNull,
  merge_state_status: textOrNull,
})

/** How merging an issue's pull requests changes its status. */
export type PullRequestAutoComplete = z.infer<typeof PullRequestAutoCompleteSchema>
const PullRequestAutoCompleteSchema = record({
  state: text,
  pull_request_ids: texts,
  target_status: lenient(z.string(), 'done'),
  issue_disabled: flag,
  workspace_enabled: lenient(z.boolean(), true),
})

export type IssuePullRequestsResponse = z.infer<typeof IssuePullRequestsResponseSchema>
export const IssuePullRequestsResponseSchema = record({
  pull_requests: z.array(PullRequestSchema),
  /** Null on servers that can't link pull requests manually. */
  auto_complete: lenient(PullRequestAutoCompleteSchema.nullable(), null),
})
const issuePullRequests = orElse(IssuePullRequestsResponseSchema, { pull_requests: [] })
// No empty list as fallback, because the response of a write replaces the list on screen.
const changedPullRequests = orUnknown(IssuePullRequestsResponseSchema)
const PullRequestSummariesSchema = z.record(z.string(), z.array(PullRequestSchema))

/** GitHub uses numeric ids, other servers strings. */
const idText = z.union([z.string(), z.number()]).transform(String)

/** The GitHub app's installation on one account. */
export type GitHubInstallation = z.infer<typeof GitHubInstallationSchema>
const GitHubInstallationSchema = record({ id: idText, account_login: text, connected_by: text })
const GitHubInstallationListSchema = record({
  installations: listOf(GitHubInstallationSchema),
  /** Whether the server's operator has set up the app. */
  configured: flag,
  /** Whether the server can list repositories. If absent, `configured` applies. */
  browse_configured: maybe(z.boolean()),
  can_manage: flag,
})
export type GitHubRepository = z.infer<typeof GitHubRepositorySchema>
const GitHubRepositorySchema = record({
  id: idText,
  full_name: text,
  clone_url: text,
  description: maybe(z.string()),
  private: flag,
  archived: flag,
})
export const ListGitHubRepositoriesResponseSchema = record({ repositories: z.array(GitHubRepositorySchema) })
const GitHubConnectSchema = record({ configured: z.boolean(), url: text, connection_id: text })

/** A connection to a self-hosted code host. */
export type VCSConnection = z.infer<typeof VCSConnectionSchema>
const VCSConnectionSchema = record({ id: z.string(), provider: text, instance_url: text, account_login: text })
const VCSConnectionListSchema = record({
  connections: listOf(VCSConnectionSchema),
  /** Whether the server's operator allows such connections. */
  configured: flag,
  can_manage: flag,
})

/** The URL to which the code host reports changes, and the secret for their signature. Returned only once. */
export type VCSWebhook = z.infer<typeof VCSWebhookSchema>
const VCSWebhookSchema = record({ webhook_url: text, webhook_path: text, webhook_secret: z.string().min(1) })
const webhook = orFail(VCSWebhookSchema, 'Invalid webhook response')

export function sourceControlEndpoints(http: Http) {
  const { read, send } = callsOf(http)
  return {
    listIssuePullRequests: (issueId: string) =>
      read('GET /api/issues/:id/pull-requests', issuePullRequests, { id: issueId }),

    linkIssuePullRequest: (issueId: string, pullRequest: { url: string } | { pull_request_id: string }) =>
      read('POST /api/issues/:id/pull-requests', changedPullRequests, { id: issueId, body: pullRequest }),

    unlinkIssuePullRequest: (issueId: string, pullRequestId: string) =>
      read('DELETE /api/issues/:id/pull-requests/:pullRequestId', changedPullRequests, { id: issueId, pullRequestId }),

    /** With `disabled`, merging its pull requests no longer changes the issue's status. */
    setIssuePRAutoComplete: (issueId: string, disabled: boolean) =>
      read('PUT /api/issues/:id/pr-auto-complete', changedPullRequests, { id: issueId, body: { disabled } }),

    /** The workspace's pull requests, by issue. */
    getPullRequestSummaries: () => read('GET /api/pull-request-summaries', orElse(PullRequestSummariesSchema, {})),

    listGitHubInstallations: (workspaceId: string) =>
      read(
        'GET /api/workspaces/:id/github/installations',
        orElse(GitHubInstallationListSchema, { installations: [] }),
        {
          id: workspaceId,
        },
      ),

    listGitHubInstallationRepositories: (
      workspaceId: string,
      installationId: string,
      { page, per_page }: { page?: number; per_page?: number } = {},
    ) =>
      read(
        'GET /api/workspaces/:id/github/installations/:installationId/repositories',
        orElse(ListGitHubRepositoriesResponseSchema, { repositories: [] }),
        { id: workspaceId, installationId, query: { page, per_page } },
      ),

    /** The page on which the person installs the app. With `desktop`, it redirects back to the application. */
    getGitHubConnectURL: (workspaceId: string, options: { desktop?: boolean } = {}) =>
      read(
        'GET /api/workspaces/:id/github/connect-url',
        orFail(GitHubConnectSchema, 'Invalid source control connection response'),
        { id: workspaceId, query: { desktop: options.desktop } },
      ),

    deleteGitHubInstallation: (workspaceId: string, installationId: string) =>
      send('DELETE /api/workspaces/:id/github/installations/:installationId', { id: workspaceId, installationId }),

    listVCSConnections: (workspaceId: string) =>
      read('GET /api/workspaces/:id/vcs-connections', orElse(VCSConnectionListSchema, {}), { id: workspaceId }),

    connectVCS: (workspaceId: string, data: { provider: string; instance_url: string; access_token: string }) =>
      read('POST /api/workspaces/:id/vcs-connections', webhook, { id: workspaceId, body: data }),

    /** Invalidates the old secret. */
    rotateVCSWebhook: (workspaceId: string, connectionId: string) =>
      read('POST /api/workspaces/:id/vcs-connections/:connectionId/rotate', webhook, { id: workspaceId, connectionId }),

    deleteVCSConnection: (workspaceId: string, connectionId: string) =>
      send('DELETE /api/workspaces/:id/vcs-connections/:connectionId', { id: workspaceId, connectionId }),
  }
}
