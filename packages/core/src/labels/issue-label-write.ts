import type { QueryClient } from '@tanstack/react-query'
import { inRefreshBatch, interruptFetches, refresh } from '../cache/entries.ts'
import { invalidateIssueLabelDerivatives } from '../issues/cache/list-refreshes.ts'
import { addPendingWrite } from '../issues/cache/pending-writes.ts'
import { invalidateIssueOwnerProjections } from '../issues/cache/revisions.ts'
import { issueKeys } from '../issues/keys.ts'
import { onIssueLabelsChanged, patchIssueLabels } from '../issues/realtime/appliers.ts'
import type { IssueLabel } from '../types/issue.ts'
import { labelKeys } from './keys.ts'

export interface IssueLabels {
  labels: IssueLabel[]
  /** The issue's revision when it had these labels. */
  issue_revision?: number
}

/** Stops reads whose answers would bring back the labels from before a change. */
export function cancelIssueLabelMutationQueries(cache: QueryClient, ws: string, issueId: string): { resume(): void } {
  const { list, flatAll, childrenAll, childrenByParentsAll } = issueKeys
  const families = [list, flatAll, childrenAll, childrenByParentsAll].map((family) => family(ws))
  return interruptFetches(cache, [labelKeys.byIssue(ws, issueId), ...families])
}

/** A change of one issue's labels, from the moment it shows. */
export interface IssueLabelWrite {
  succeed: (answer: IssueLabels) => void
  fail: () => void
  /** Comes last in either case. */
  settle: () => void
}

/** `change` answers the very same list when it changes nothing. Without cached labels the change shows with the answer. */
export function beginIssueLabelWrite(
  cache: QueryClient,
  ws: string,
  issueId: string,
  change: (held: IssueLabel[]) => IssueLabel[],
): IssueLabelWrite {
  const reads = cancelIssueLabelMutationQueries(cache, ws, issueId)
  const key = labelKeys.byIssue(ws, issueId)
  const before = cache.getQueryData<IssueLabels>(key)?.labels ?? []
  const written = cache.getQueryData(key) ? change(before) : before
  const isShown = written !== before
  const endPending = isShown ? addPendingWrite(cache, ws, issueId, { labels: written }) : () => false
  if (isShown) patchIssueLabels(cache, ws, issueId, written)
  const atOnce = (work: () => void) => inRefreshBatch(cache, work, { atOnce: true })

  return {
    succeed: ({ labels, issue_revision }) =>
      atOnce(() => {
        if (endPending()) invalidateIssueOwnerProjections(cache, ws, issueId)
        onIssueLabelsChanged(cache, ws, issueId, labels, issue_revision)
      }),
    fail: () =>
      atOnce(() => {
        endPending()
        if (!isShown) return
        // Labels that came from elsewhere meanwhile stay.
        if (cache.getQueryData<IssueLabels>(key)?.labels === written) patchIssueLabels(cache, ws, issueId, before)
        invalidateIssueOwnerProjections(cache, ws, issueId)
      }),
    settle: () =>
      atOnce(() => {
        refresh(cache, key)
        invalidateIssueLabelDerivatives(cache, ws)
        reads.resume()
      }),
  }
}
