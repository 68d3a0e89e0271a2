import type { Call } from '../../engine/call.ts'
import { insert } from '../../engine/write.ts'
import { githubInstallations, vcsConnections } from '../../families/code-hosts.ts'
import { linkPullRequest, pullRequests, type StoredPullRequest } from '../../families/pull-requests.ts'
import { findIssue, type StoredIssue } from '../../issues/issue.ts'
import type { Cast } from './cast.ts'

type Look = Partial<StoredPullRequest>

const checked = (checks_rollup: string | null, merge_state_status: string | null, more: Look = {}): Look => ({
  checks_rollup,
  merge_state_status,
  checks_total: checks_rollup ? 14 : 0,
  checks_passed: checks_rollup ? 14 : 0,
  ...more,
})

/** Pull requests in two repositories, by the number of their issue. */
const looks: Record<number, [number: number, title: string, repository: string, look: Look][]> = {
  476: [
    [88, 'Draw tiles for wide screens', 'map-tiles', checked('success', 'dirty', { mergeable: 'conflicting' })],
    [87, 'Name tiles by their region', 'map-tiles', checked('success', 'behind', { snapshot_stale: true })],
    [1290, 'Ask before tiles are loaded again', 'app', checked('success', 'blocked')],
    [1289, 'Load tiles twice', 'app', checked('success', 'clean', { state: 'closed' })],
  ],
  474: [
    [1287, 'Show the offset in the export dialog', 'app', checked('success', null, { state: 'draft' })],
    [1286, 'Explain the offset', 'app', checked(null, null)],
    [42, 'Describe the export', 'handbook', { snapshot_available: false }],
    [41, 'Check the links of the handbook', 'handbook', checked('success', 'unstable')],
  ],
}

function addPullRequest(
  call: Call,
  issue: StoredIssue,
  [number, title, repo_name, look]: (typeof looks)[number][number],
) {
  const { id } = insert<StoredPullRequest>(call, pullRequests, {
    workspace_id: call.workspace.id,
    number,
    title,
    state: 'open',
    html_url: `https://code.larkfield.example/larkfield/${repo_name}/pull/${number}`,
    repo_owner: 'larkfield',
    repo_name,
    author_login: 'larkfield-agents',
    additions: 20 + (number % 50),
    deletions: number % 17,
    changed_files: 3,
    merged_at: null,
    closed_at: look.state === 'closed' ? issue.updated_at : null,
    link_source: 'branch',
    snapshot_available: true,
    snapshot_stale: false,
    snapshot_fetched_at: issue.updated_at,
    checks_rollup: null,
    checks_total: 0,
    checks_passed: 0,
    checks_failed: 0,
    checks_running: 0,
    checks_pending: 0,
    failed_check_names: [],
    checks_conclusion: null,
    mergeable: 'mergeable',
    merge_state_status: null,
    ...look,
  })
  linkPullRequest(call, issue.id, id)
}

/** Adds pull requests in every state, a GitHub account and a self-hosted code host. */
export function addSourceControl(cast: Cast): void {
  const call = cast.as('mira')
  const { workspace } = call
  for (const [number, pulls] of Object.entries(looks)) {
    const issue = findIssue(call, `${workspace.issue_prefix}-${number}`)
    // Added in reverse order, so that the issue's existing pull request stays the latest.
    for (const pull of pulls.toReversed()) addPullRequest(call, issue, pull)
  }
  insert(call, githubInstallations, {
    workspace_id: workspace.id,
    account_login: 'larkfield',
    connected_by: 'Mira Halvorsen',
  })
  insert(call, vcsConnections, {
    workspace_id: workspace.id,
    provider: 'forgejo',
    instance_url: 'https://code.larkfield.example',
    account_login: 'larkfield-agents',
  })
}
