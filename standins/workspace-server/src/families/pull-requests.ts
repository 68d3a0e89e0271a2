/*
 * Links pull requests to issues and completes an issue once its pull requests are all merged. A
 * link is a row in `links` that leads from the issue to the pull request, and either side can have
 * several. `answer` works out what clients see, and `settleIssue` relies on that same result to
 * decide whether to change the status. Handlers that link, unlink, merge or switch the automation
 * therefore write first and settle afterwards, within one commit, so that the decision sees the
 * new state.
 */
import type { IssuePullRequestsResponse, PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { derivePRMergeStatus, PR_MERGE_STATUS_NONE } from '@quorvel/core/source-control/source-control-settings.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { flag, optional, readFields, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { findHere } from '../engine/find-here.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { inWorkspace } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { change, tell } from '../engine/write.ts'
import { findIssue, issues, type StoredIssue } from '../issues/issue.ts'
import { updateIssue } from '../issues/edit.ts'
import { leaveActivity } from '../issues/notices.ts'
import { isFinished } from '../issues/show.ts'
import { visible } from '../issues/query/filters.ts'

export type StoredPullRequest = PullRequest & Stored & { workspace_id: string }
export const pullRequests = records<StoredPullRequest>('pull_request', 'pull request')

/**
 * The kind of the link rows, which always have the issue in `from_id` and the pull request in
 * `to_id`.
 */
const linked = 'pull_request'

/**
 * Returns the pull requests in the order they were linked, skipping links whose record can't be
 * found.
 */
export const pullRequestsOf = (store: Store, issueId: string): StoredPullRequest[] =>
  store.db
    .all<{ to_id: string }>('SELECT to_id FROM links WHERE kind = ? AND from_id = ? ORDER BY created_at', [
      linked,
      issueId,
    ])
    .flatMap(({ to_id }) => pullRequests.find(store, to_id) ?? [])

/**
 * Reads the same links from the other end, because one merge can affect several issues.
 */
const issuesOf = (store: Store, pullRequestId: string): StoredIssue[] =>
  store.db
    .all<{ from_id: string }>('SELECT from_id FROM links WHERE kind = ? AND to_id = ?', [linked, pullRequestId])
    .flatMap(({ from_id }) => issues.find(store, from_id) ?? [])

const isOpen = ({ state }: StoredPullRequest) => state === 'open' || state === 'draft'

/** Returns what will happen to the issue when its pull requests are merged, and which of them matter for that. */
function mergeOutcome(pulls: StoredPullRequest[]): { state: string; named: StoredPullRequest[] } {
  // Without this case, an issue that has no pull requests would fall through to `all_merged` and
  // be completed.
  if (pulls.length === 0) return { state: 'waiting', named: [] }
  const open = pulls.filter(isOpen)
  // One open pull request is enough to wait. With one merged and one draft, the result is
  // `waiting` and names the draft alone.
  if (open.length > 0) return { state: 'waiting', named: open }
  const refused = pulls.filter(({ state }) => state !== 'merged')
  // Nothing is open at this point, so whatever isn't merged was closed without a merge. One merged
  // and one closed give `not_merged` and name the closed one.
  return refused.length > 0 ? { state: 'not_merged', named: refused } : { state: 'all_merged', named: pulls }
}

function answer(
  { store, workspace }: Pick<WorkspaceCall, 'store' | 'workspace'>,
  issue: StoredIssue,
): IssuePullRequestsResponse {
  const found = pullRequestsOf(store, issue.id)
  const { state, named } = mergeOutcome(found)
  const isOff = issue.metadata['pr_auto_complete_disabled'] === true
  const target = derivePRMergeStatus(workspace)
  // Being at the target is tested first, so an issue whose target is itself a finished status
  // reports `at_target` and not `terminal`. Below, a disabled issue takes precedence over both,
  // and the merge outcome shows through when none of these applies.
  const settled = issue.status === target ? 'at_target' : isFinished(issue) ? 'terminal' : undefined
  return {
    pull_requests: found,
    auto_complete: {
      state: isOff ? 'issue_disabled' : (settled ?? state),
      pull_request_ids: named.map(({ id }) => id),
      target_status: target,
      issue_disabled: isOff,
      workspace_enabled: target !== PR_MERGE_STATUS_NONE,
    },
  }
}

/**
 * Linking the same pair twice keeps the first link and its time. No news is sent and the issue
 * isn't settled, so callers do that themselves.
 */
export function linkPullRequest({ store }: Pick<WorkspaceCall, 'store'>, issueId: string, id: string): void {
  store.db.run('INSERT OR IGNORE INTO links (kind, from_id, to_id, created_at) VALUES (?, ?, ?, ?)', [
    linked,
    issueId,
    id,
    store.now(),
  ])
}

/**
 * Changes the status of an issue whose pull requests have all been merged, unless this is disabled for the issue
 * or the workspace.
 */
function settleIssue(call: WorkspaceCall, issue: StoredIssue): StoredIssue {
  const target = derivePRMergeStatus(call.workspace)
  const decision = answer(call, issue).auto_complete
  // `all_merged` already implies that the issue is neither disabled, finished nor at the target,
  // so settling again after the change does nothing. The workspace setting isn't part of that
  // state and needs its own test.
  if (decision?.state !== 'all_merged' || target === PR_MERGE_STATUS_NONE) return issue
  return updateIssue(call, issue.id, { status: target })
}

const news = ({ id, project_id }: StoredIssue) => [
  { type: 'pull_request:changed', payload: { issue_id: id }, projectId: project_id },
]

/** Pull requests only exist in the demonstration, because no code host is connected. */
export const pullRequestRoutes = [
  inWorkspace('GET /api/issues/:id/pull-requests', (call) => answer(call, findIssue(call, call.params['id'] ?? ''))),
  inWorkspace('GET /api/pull-request-summaries', (call) => {
    // The condition uses the alias `i` from the query below, and its values must come last in the
    // parameters because its placeholders do.
    const seen = visible({ call, issue: 'i', today: '' })
    const rows = call.store.db.all<{ from_id: string; to_id: string }>(
      `SELECT from_id, to_id FROM links JOIN issues i ON i.id = from_id
       WHERE kind = ? AND i.workspace_id = ? AND ${seen.sql} ORDER BY links.created_at DESC`,
      [linked, call.workspace.id, ...seen.values],
    )
    const summaries: Record<string, StoredPullRequest[]> = {}
    for (const { from_id, to_id } of rows) {
      const found = pullRequests.find(call.store, to_id)
      // Issues without a pull request have no key in the answer. The others list the latest link
      // first.
      if (found) (summaries[from_id] ??= []).push(found)
    }
    return summaries
  }),
  inWorkspace('POST /api/issues/:id/pull-requests', (call) => {
    const { store, workspace, body, params } = call
    const { url, pull_request_id } = readFields(
      { url: optional(text(1)), pull_request_id: optional(text(1)) },
      body,
      true,
    )
    // The test for a missing `url` keeps a request that sends just an id from matching a pull
    // request that has no address.
    const found = pullRequests
      .list(store, { workspaceId: workspace.id })
      .find(({ id, html_url }) => id === pull_request_id || (url !== undefined && html_url === url))
    if (!found) return refuse(404, 'No connected code host knows this pull request.', { code: 'unknown_pull_request' })
    return store.commit(() => {
      const issue = findIssue(call, params['id'] ?? '')
      linkPullRequest(call, issue.id, found.id)
      // The source is noted on the pull request itself and not on the link, so it holds for all
      // issues linked to it.
      change(call, pullRequests, found.id, { fields: () => ({ link_source: 'manual' }) })
      tell(call, news(issue))
      // Settling comes after linking, so adding a pull request that is already merged can complete
      // the issue at once.
      return answer(call, settleIssue(call, issue))
    })
  }),
  inWorkspace('DELETE /api/issues/:id/pull-requests/:pullRequestId', (call) =>
    call.store.commit(() => {
      const issue = findIssue(call, call.params['id'] ?? '')
      const removed = call.store.db.run('DELETE FROM links WHERE kind = ? AND from_id = ? AND to_id = ?', [
        linked,
        issue.id,
        call.params['pullRequestId'] ?? '',
      ])
      // The number of deleted rows tells whether there was a link.
      if (removed === 0) return gone('pull request')
      tell(call, news(issue))
      // Removing a link can complete an issue too. With one merged and one open pull request,
      // unlinking the open one leaves `all_merged`. Unlinking the last one gives `waiting`, and
      // the status stays.
      return answer(call, settleIssue(call, issue))
    }),
  ),
  // Simulates that a pull request was merged on the code host.
  inWorkspace('POST /api/practice/pull-requests/:id/merge', (call) =>
    call.store.commit(() => {
      const { id } = findHere(call, pullRequests)
      const merged_at = call.store.now()
      // The new state must be stored before the loop, because settling reads the pull requests
      // again from the store.
      change(call, pullRequests, id, { fields: () => ({ state: 'merged', merged_at, closed_at: merged_at }) })
      for (const issue of issuesOf(call.store, id)) {
        settleIssue(call, issue)
        tell(call, news(issue))
      }
    }),
  ),
  inWorkspace('PUT /api/issues/:id/pr-auto-complete', (call) =>
    call.store.commit(() => {
      const { disabled } = readFields({ disabled: flag }, call.body, true) as { disabled: boolean }
      const issue = findIssue(call, call.params['id'] ?? '')
      const next = change(call, issues, issue.id, {
        // The other metadata is copied along, since the new object replaces the old one.
        fields: ({ metadata }) => ({ metadata: { ...metadata, pr_auto_complete_disabled: disabled } }),
        announce: ({ metadata, revision, project_id }) => [
          {
            type: 'issue_metadata:changed',
            payload: { issue_id: issue.id, metadata, issue_revision: revision },
            projectId: project_id,
          },
          ...news(issue),
        ],
      })
      leaveActivity(call, issue, 'pr_auto_complete_changed', { disabled })
      // This passes `next`, because `issue` still holds the metadata from before the change.
      // Enabling the automation again can complete the issue right here.
      return answer(call, settleIssue(call, next))
    }),
  ),
]
