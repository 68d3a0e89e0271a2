import type { QueryClient } from '@tanstack/react-query'
import { inRefreshBatch, interruptFetches } from '../cache/entries.ts'
import { beginEntryWrite } from '../cache/entry-write.ts'
import { invalidateIssueLabelDerivatives } from '../issues/cache/list-refreshes.ts'
import { addPendingWrite, underPendingWrites } from '../issues/cache/pending-writes.ts'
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

/** Cancels fetches whose responses would bring back the labels from before a change. */
export function cancelIssueLabelMutationQueries(cache: QueryClient, ws: string, issueId: string): { resume(): void } {
  const { list, flatAll, childrenAll, childrenByParentsAll } = issueKeys
  const families = [list, flatAll, childrenAll, childrenByParentsAll].map((family) => family(ws))
  return interruptFetches(cache, [labelKeys.byIssue(ws, issueId), ...families])
}

/** An optimistic change of one issue's labels. */
export interface IssueLabelWrite {
  succeed: (answer: IssueLabels) => void
  fail: () => void
}

/**
 * Changes an issue's cached labels before the request is sent. `change` must return the same array if nothing changes.
 * If no labels are cached, the change appears with the response.
 */
export function beginIssueLabelWrite(
  cache: QueryClient,
  ws: string,
  issueId: string,
  change: (held: IssueLabel[]) => IssueLabel[],
): IssueLabelWrite {
  const reads = cancelIssueLabelMutationQueries(cache, ws, issueId)
  const key = labelKeys.byIssue(ws, issueId)
  const labelsHeld = () => cache.getQueryData<IssueLabels>(key)?.labels
  const before = labelsHeld() ?? []
  const written = labelsHeld() ? change(before) : before
  const isShown = written !== before
  if (isShown) patchIssueLabels(cache, ws, issueId, written)
  // Refetches only after the last of several changes: an earlier response would briefly remove a later label.
  const entry = beginEntryWrite<IssueLabels>(cache, key, (held) => held)
  const endPending = addPendingWrite(cache, ws, issueId, (said) => {
    const labels = said.labels && change(said.labels)
    return labels === said.labels ? said : { ...said, labels }
  })
  const end = (work: () => void) => {
    work()
    entry.end()
    invalidateIssueLabelDerivatives(cache, ws)
    reads.resume()
  }
  /** Runs `end` in one batch, so that mounted lists are refetched only once. */
  const atEnd = (work: () => void) => inRefreshBatch(cache, () => end(work), { atOnce: true })

  return {
    succeed: ({ labels, issue_revision }) =>
      atEnd(() => {
        if (endPending()) invalidateIssueOwnerProjections(cache, ws, issueId)
        onIssueLabelsChanged(cache, ws, issueId, labels, issue_revision)
      }),
    fail: () =>
      atEnd(() => {
        endPending()
        if (isShown) {
          const { labels } = underPendingWrites(cache, ws, issueId, { labels: before })
          patchIssueLabels(cache, ws, issueId, labels)
        }
        invalidateIssueOwnerProjections(cache, ws, issueId)
      }),
  }
}
