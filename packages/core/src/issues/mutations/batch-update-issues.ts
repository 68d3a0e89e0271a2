import { mutationOptions, useMutation, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueUpdate } from '../../api/endpoints/issues.ts'
import { inRefreshBatch, refresh } from '../../cache/entries.ts'
import { labelKeys } from '../../labels/keys.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import { beginIssueWrite } from '../cache/issue-write.ts'
import { invalidateIssueOwnerProjections } from '../cache/revisions.ts'
import { issueKeys, issueWriteMutationKey } from '../keys.ts'
import { shownAtOnce } from './issue-patch.ts'

export interface BatchIssueUpdate {
  ids: string[]
  updates: IssueUpdate
  /** Changes of labels and custom properties, applied to all issues. Not optimistic. */
  labels?: unknown
  properties?: unknown
}

export function batchUpdateIssuesOptions(cache: QueryClient, ws: string) {
  const end = ({ ids, labels, properties }: BatchIssueUpdate, endWrite: () => void) =>
    inRefreshBatch(
      cache,
      () => {
        endWrite()
        if (!labels && !properties) return
        // Lists can be filtered by labels and properties, so the issues may have entered or left any of them.
        for (const family of [issueKeys.list, issueKeys.myAll, issueKeys.flatAll]) refresh(cache, family(ws))
        for (const id of ids) {
          invalidateIssueOwnerProjections(cache, ws, id)
          refresh(cache, labelKeys.byIssue(ws, id))
        }
      },
      { atOnce: true },
    )
  return mutationOptions({
    mutationKey: issueWriteMutationKey(ws),
    mutationFn: ({ ids, updates, labels, properties }: BatchIssueUpdate) =>
      labels || properties
        ? api.batchUpdateIssues(ids, updates, { labels, properties })
        : api.batchUpdateIssues(ids, updates),
    onMutate: ({ ids, updates }) => beginIssueWrite(cache, ws, ids, shownAtOnce(updates)),
    // If only some issues were changed, the response doesn't say which ones. The optimistic change is then rolled back,
    // and the issues are refetched.
    onSuccess: ({ updated }, input, write) => end(input, updated >= input.ids.length ? write.succeed : write.fail),
    onError: (_error, input, write) => write && end(input, write.fail),
  })
}

/** Changes many issues in one request. `updated` and `results` of the response tell which ones were skipped. */
export const useBatchUpdateIssues = () => useMutation(batchUpdateIssuesOptions(useQueryClient(), useWorkspaceId()))
