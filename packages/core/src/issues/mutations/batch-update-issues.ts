import { mutationOptions, useMutation, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import type { IssueUpdate } from '../../api/endpoints/issues.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import { beginIssueWrite } from '../cache/issue-write.ts'
import { invalidateIssueOwnerProjections } from '../cache/revisions.ts'
import { issueWriteMutationKey } from '../keys.ts'
import { shownAtOnce } from './issue-patch.ts'

export interface BatchIssueUpdate {
  ids: string[]
  updates: IssueUpdate
  /** What happens to the labels and custom properties of all of them. Shown once the server has answered. */
  labels?: unknown
  properties?: unknown
}

export const batchUpdateIssuesOptions = (cache: QueryClient, ws: string) =>
  mutationOptions({
    mutationKey: issueWriteMutationKey(ws),
    mutationFn: ({ ids, updates, labels, properties }: BatchIssueUpdate) =>
      labels || properties
        ? api.batchUpdateIssues(ids, updates, { labels, properties })
        : api.batchUpdateIssues(ids, updates),
    onMutate: ({ ids, updates }) => beginIssueWrite(cache, ws, ids, shownAtOnce(updates)),
    onSuccess({ updated }, { ids }, write) {
      if (updated >= ids.length) write.succeed()
      // Nobody says which of them took the change.
      else write.fail()
    },
    onError: (_error, _input, write) => write?.fail(),
    onSettled(_answer, _error, { ids, labels, properties }, write) {
      write?.settle()
      if (labels || properties) for (const id of ids) invalidateIssueOwnerProjections(cache, ws, id)
    },
  })

/** One change for many issues, in one request. `updated` and `results` of the answer tell which ones the server left out. */
export const useBatchUpdateIssues = () => useMutation(batchUpdateIssuesOptions(useQueryClient(), useWorkspaceId()))
