/*
 * Reduces the many fields of a pull request to one verdict for display. The checks and the merge
 * state are first derived separately, each into a small set of kinds, and the verdict then picks
 * between them in a fixed order. Unknown values from the code host fall through to a neutral kind
 * instead of failing.
 */
import type { PullRequest } from '../api/endpoints/source-control.ts'

export type ChecksStatus =
  /** Nothing is known about the checks. */
  | { kind: 'unavailable' }
  | { kind: 'failed'; failed: number; total: number; names: string[] }
  | { kind: 'pending'; passed: number; total: number; running: number }
  | { kind: 'passed'; total: number }
  /** The pull request has no checks. */
  | { kind: 'none' }

export type MergeStatus = 'conflicting' | 'ready' | 'blocked' | 'behind' | 'unstable' | 'has_hooks' | 'none'

/** The most important fact about a pull request's checks and merge state. */
export type PullRequestVerdict =
  | { kind: 'failed'; failed: number; total: number; names: string[]; conflicting: boolean }
  | { kind: 'running'; passed: number; total: number; running: number }
  | { kind: 'passed'; total: number }
  | {
      kind: 'merged' | 'closed' | 'conflicting' | 'behind' | 'blocked' | 'draft' | 'ready' | 'no_checks' | 'unknown'
    }

/**
 * States that are not listed here give undefined, so the server's summary decides instead.
 */
const rollups = new Map([
  ['failure', 'failed'],
  ['error', 'failed'],
  ['pending', 'pending'],
  ['expected', 'pending'],
  ['success', 'passed'],
])

/** Order of precedence: failed checks, the code host's combined state, the server's summary. */
export function deriveChecksStatus(pr: PullRequest): ChecksStatus {
  if (pr.snapshot_available === false) return { kind: 'unavailable' }
  const { checks_total: total, checks_passed: passed, checks_failed: failed, failed_check_names: names } = pr
  // A failed check outweighs a combined state of "success". With no failed checks, "success" also
  // outweighs a summary of "failed". A state of "error" counts as failed even when the count is 0,
  // so a failed status can carry zero failures.
  const outcome = failed > 0 ? 'failed' : (rollups.get(pr.checks_rollup ?? '') ?? pr.checks_conclusion)
  if (outcome === 'failed') return { kind: 'failed', failed, total, names }
  if (outcome === 'pending')
    return { kind: 'pending', passed, total, running: pr.checks_running ?? pr.checks_pending ?? 0 }
  if (outcome === 'passed') return { kind: 'passed', total }
  // Only a snapshot that is explicitly available proves that there are no checks. If the field is
  // absent, the result stays unavailable.
  return { kind: pr.snapshot_available ? 'none' : 'unavailable' }
}

const mergeStates = new Map<string, MergeStatus>([
  ['dirty', 'conflicting'],
  ['clean', 'ready'],
  ['blocked', 'blocked'],
  ['behind', 'behind'],
  ['unstable', 'unstable'],
  ['has_hooks', 'has_hooks'],
])

/**
 * A conflict reported by `mergeable` wins over the merge state. "none" stands for both an unknown
 * state and an unavailable snapshot.
 */
export function deriveMergeStatus(pr: PullRequest): MergeStatus {
  if (pr.snapshot_available === false) return 'none'
  if (pr.mergeable === 'conflicting') return 'conflicting'
  return mergeStates.get(pr.merge_state_status ?? '') ?? 'none'
}

/**
 * The order of the returns is the ranking. Failed checks come before a conflict but keep it as a
 * flag, a conflict hides running checks, and "behind" or "blocked" hides a draft.
 */
export function derivePullRequestVerdict(pr: PullRequest): PullRequestVerdict {
  if (pr.state === 'merged' || pr.state === 'closed') return { kind: pr.state }
  const checks = deriveChecksStatus(pr)
  const merge = deriveMergeStatus(pr)
  if (checks.kind === 'failed') return { ...checks, conflicting: merge === 'conflicting' }
  if (merge === 'conflicting') return { kind: 'conflicting' }
  // `kind` has to follow the spread, or "pending" would overwrite "running".
  if (checks.kind === 'pending') return { ...checks, kind: 'running' }
  if (merge === 'behind' || merge === 'blocked') return { kind: merge }
  if (pr.state === 'draft') return { kind: 'draft' }
  if (merge === 'ready' || merge === 'has_hooks') return { kind: 'ready' }
  if (checks.kind === 'passed') return checks
  // An unstable merge state has no verdict of its own and gets here unless the checks decide, so
  // with an available snapshot and no checks it reads as "no_checks".
  return { kind: checks.kind === 'none' ? 'no_checks' : 'unknown' }
}

/** Merged and closed pull requests no longer change, so their data is never stale. */
export const isStalePullRequest = ({ state, snapshot_stale }: PullRequest): boolean =>
  snapshot_stale === true && state !== 'merged' && state !== 'closed'
