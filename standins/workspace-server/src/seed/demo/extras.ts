import type { Call } from '../../engine/call.ts'
import { records } from '../../engine/records.ts'
import { change, insert } from '../../engine/write.ts'
import { linkPullRequest, pullRequests, type StoredPullRequest } from '../../families/pull-requests.ts'
import { findIssue } from '../../issues/issue.ts'
import { projects as projectTable } from '../../projects/projects.ts'
import { type StoredWorkflow, workflows } from '../../workflows/workflows.ts'
import type { Cast } from './cast.ts'
import type { Shelves } from './shelves.ts'

type Checks = 'passed' | 'failed' | 'running'
const changes: [
  /** If undefined, the pull request still has to be linked. */
  issue: number | undefined,
  number: number,
  title: string,
  state: string,
  lines: [number, number],
  checks: Checks,
][] = [
  [undefined, 1295, 'Sort the regions by name', 'open', [12, 4], 'passed'],
  [476, 1291, 'Keep map tiles through a rotation', 'open', [64, 22], 'passed'],
  [474, 1288, 'Write the offset into exported shifts', 'open', [31, 9], 'passed'],
  [471, 1284, 'Notify dispatch workers', 'draft', [412, 180], 'running'],
  [469, 1279, 'Open the database behind the last screen', 'open', [233, 95], 'failed'],
  [460, 1270, 'Say why a technician cannot be assigned', 'open', [88, 12], 'passed'],
  [470, 1266, 'End other sessions with the old password', 'merged', [120, 34], 'passed'],
  [468, 1262, 'Round the sum, not the lines', 'merged', [18, 25], 'passed'],
  [463, 1259, 'Remove the v1 visits endpoint', 'merged', [6, 1840], 'passed'],
]

export function addPullRequests(call: Call): void {
  const { workspace, store } = call
  for (const [issueNumber, number, title, state, [additions, deletions], checks] of changes) {
    const failed = checks === 'failed' ? 1 : 0
    const running = checks === 'running' ? 3 : 0
    const issue = issueNumber && findIssue(call, `${workspace.issue_prefix}-${issueNumber}`)
    const time = issue ? issue.updated_at : store.now()
    const { id } = insert<StoredPullRequest>(call, pullRequests, {
      workspace_id: workspace.id,
      number,
      title,
      state,
      html_url: `https://code.larkfield.example/larkfield/app/pull/${number}`,
      repo_owner: 'larkfield',
      repo_name: 'app',
      author_login: 'larkfield-agents',
      additions,
      deletions,
      changed_files: Math.ceil((additions + deletions) / 40),
      merged_at: state === 'merged' ? time : null,
      closed_at: state === 'merged' ? time : null,
      link_source: 'title',
      snapshot_available: true,
      snapshot_stale: false,
      snapshot_fetched_at: time,
      checks_rollup: checks === 'passed' ? 'success' : checks === 'failed' ? 'failure' : 'pending',
      checks_total: 14,
      checks_passed: 14 - failed - running,
      checks_failed: failed,
      checks_running: running,
      checks_pending: 0,
      failed_check_names: failed ? ['cold start on a Pixel 4a'] : [],
      checks_conclusion: checks === 'running' ? 'pending' : checks,
      mergeable: 'mergeable',
      merge_state_status: failed || running ? 'blocked' : 'clean',
    })
    if (issue) linkPullRequest(call, issue.id, id)
  }
}

/** Adds a workflow to the mobile project that assigns issues in review to the agent with the phones. */
export function addWorkflow(call: Call, cast: Cast, { projects }: Shelves): void {
  const step = (status_key: string, more = {}) => ({
    status_key,
    handler: { type: 'none' as const },
    instructions: '',
    ...more,
  })
  const workflow = insert<StoredWorkflow>(call, workflows, {
    workspace_id: call.workspace.id,
    owner_id: cast.actor('priya').id,
    name: 'App release',
    description: 'Nothing reaches the stores that has not been on a real phone.',
    is_default: false,
    steps: [
      step('backlog'),
      step('todo'),
      step('in_progress'),
      step('in_review', {
        handler: { type: 'agent', id: cast.actor('pico').id },
        instructions: 'Try the change on the slowest phone first. Write down what you saw, with times.',
        back_status_key: 'in_progress',
      }),
      step('done'),
      step('cancelled'),
    ],
  })
  change(call, projectTable, projects.mobile, { fields: () => ({ workflow_id: workflow.id }) })
}

export function addFolders(call: Call, { projects }: Shelves): void {
  const { store, workspace } = call
  for (const [name, held] of [
    ['On the road', [projects.mobile, projects.offline]],
    ['In the office', [projects.dispatch, projects.billing]],
    ['Next year', []],
  ] as const) {
    const { id } = insert(call, records('project_folder'), { workspace_id: workspace.id, name })
    for (const project of held)
      store.db.run(`INSERT INTO links (kind, from_id, to_id, created_at) VALUES ('filed_project', ?, ?, ?)`, [
        project,
        id,
        store.now(),
      ])
  }
}
