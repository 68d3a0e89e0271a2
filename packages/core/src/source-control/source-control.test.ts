/*
 * Tables of cases for the rules that turn server data into a pull request's verdict, the GitHub
 * switches and the status after a merge. Each row states only the fields that matter to it, and
 * many rows set two fields against each other to pin which one wins.
 */
import { expect, it } from 'vitest'
import { PullRequestSchema } from '../api/endpoints/source-control.ts'
import { derivePullRequestVerdict } from './pull-request-verdict.ts'
import { deriveGitHubSettings, derivePRMergeStatus } from './source-control-settings.ts'

// An unavailable snapshot silences even a failed rollup and a conflict, but the pull request's own
// state still counts, so a draft stays a draft. Merged and closed outrank failed checks.
it.each([
  { pr: {}, verdict: { kind: 'unknown' } },
  {
    pr: { snapshot_available: false, checks_rollup: 'failure', mergeable: 'conflicting' },
    verdict: { kind: 'unknown' },
  },
  { pr: { snapshot_available: false, state: 'draft' }, verdict: { kind: 'draft' } },
  { pr: { snapshot_available: true }, verdict: { kind: 'no_checks' } },
  {
    pr: { checks_rollup: 'success', checks_failed: 1, checks_total: 3, failed_check_names: ['lint'] },
    verdict: { kind: 'failed', failed: 1, total: 3, names: ['lint'], conflicting: false },
  },
  {
    pr: { checks_rollup: 'error', merge_state_status: 'dirty' },
    verdict: { kind: 'failed', failed: 0, conflicting: true },
  },
  { pr: { checks_conclusion: 'failed' }, verdict: { kind: 'failed', failed: 0, total: 0 } },
  {
    pr: { checks_rollup: 'success', checks_conclusion: 'failed', checks_total: 4 },
    verdict: { kind: 'passed', total: 4 },
  },
  {
    pr: { checks_rollup: 'pending', checks_pending: 2, checks_passed: 1, checks_total: 3 },
    verdict: { kind: 'running', passed: 1, total: 3, running: 2 },
  },
  { pr: { checks_rollup: 'pending', mergeable: 'conflicting' }, verdict: { kind: 'conflicting' } },
  { pr: { state: 'draft', merge_state_status: 'clean' }, verdict: { kind: 'draft' } },
  { pr: { state: 'draft', merge_state_status: 'behind' }, verdict: { kind: 'behind' } },
  { pr: { checks_rollup: 'success', merge_state_status: 'blocked' }, verdict: { kind: 'blocked' } },
  { pr: { checks_rollup: 'success', merge_state_status: 'unstable' }, verdict: { kind: 'passed' } },
  { pr: { snapshot_available: true, merge_state_status: 'unstable' }, verdict: { kind: 'no_checks' } },
  { pr: { snapshot_available: true, merge_state_status: 'has_hooks' }, verdict: { kind: 'ready' } },
  { pr: { state: 'merged', checks_rollup: 'failure' }, verdict: { kind: 'merged' } },
  { pr: { state: 'closed', checks_rollup: 'failure' }, verdict: { kind: 'closed' } },
])('the verdict on $pr is $verdict', ({ pr, verdict }) => {
  // Parsing with the real schema fills in the fields that a row omits, such as counts of 0.
  // `toMatchObject` ignores extra properties, so a row may leave out parts of the verdict, such as
  // the names of failed checks.
  expect(derivePullRequestVerdict(PullRequestSchema.parse({ id: 'p', state: 'open', ...pr }))).toMatchObject(verdict)
})

// Only an explicit false turns a switch off: null counts as never set. With `github_enabled` off,
// the others are off too, even one that is set to true.
it.each([
  { settings: undefined, on: ['enabled', 'prSidebar', 'coAuthor', 'autoLinkPRs'] },
  {
    settings: { github_pr_sidebar_enabled: null, co_authored_by_enabled: false },
    on: ['enabled', 'prSidebar', 'autoLinkPRs'],
  },
  { settings: { github_enabled: false, github_pr_sidebar_enabled: true }, on: [] },
])('the settings $settings turn on $on', ({ settings, on }) => {
  // The names are compared in the order in which the settings object lists them, so `on` has to
  // use the same order.
  const flags = Object.entries(deriveGitHubSettings({ settings }))
  expect(flags.flatMap(([name, isOn]) => (isOn ? name : []))).toEqual(on)
})

// A null status counts as unset and leaves the decision to the older switch, where any set value
// other than true gives "none". A status that is set wins over the switch and is trimmed and
// lowercased: " In_Review " becomes "in_review". Blank text and numbers give "none".
it.each([
  { settings: {}, status: 'done' },
  { settings: { pr_merge_status: null, pr_auto_complete_enabled: null }, status: 'done' },
  { settings: { pr_auto_complete_enabled: false }, status: 'none' },
  { settings: { pr_auto_complete_enabled: 'yes' }, status: 'none' },
  { settings: { pr_merge_status: ' In_Review ', pr_auto_complete_enabled: false }, status: 'in_review' },
  { settings: { pr_merge_status: '  ' }, status: 'none' },
  { settings: { pr_merge_status: 3 }, status: 'none' },
])('merging moves an issue to $status with $settings', ({ settings, status }) => {
  expect(derivePRMergeStatus({ settings })).toBe(status)
})
