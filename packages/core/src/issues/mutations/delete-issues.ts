/*
 * Deletes one issue or several, taking them out of the cache before the server answers.
 * `beginIssueDeletion` returns a handle in `onMutate`, and the answer decides how it is closed:
 * confirmed, rolled back or, for a batch, left in doubt.
 */
import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { mutationOptions, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import { beginIssueDeletion } from '../cache/issue-deletion.ts'

export const deleteIssueOptions = (cache: QueryClient, ws: string) =>
  mutationOptions({
    mutationFn: (id: string) => api.deleteIssue(id),
    onMutate: (id) => beginIssueDeletion(cache, ws, [id]),
    onSuccess: (_answer, _id, deletion) => deletion.succeed(),
    // The handle is missing if `onMutate` itself threw, and then there is nothing to roll back.
    onError: (_error, _id, deletion) => deletion?.fail(),
  })

export const useDeleteIssue = () => useWorkspaceMutation(deleteIssueOptions(useQueryClient(), useWorkspaceId()))

export const batchDeleteIssuesOptions = (cache: QueryClient, ws: string) =>
  mutationOptions({
    mutationFn: (ids: string[]) => api.batchDeleteIssues(ids),
    onMutate: (ids) => beginIssueDeletion(cache, ws, ids),
    onSuccess({ deleted }, ids, deletion) {
      // Only a full count confirms the deletion. With two ids and `deleted` at 1, either issue
      // could be the one that remains.
      if (deleted === ids.length) deletion.succeed()
      // The response doesn't say which issues were deleted.
      else deletion.doubt()
    },
    onError: (_error, _ids, deletion) => deletion?.fail(),
  })

/** Deletes several issues. `deleted` in the response can be lower than the number of ids. */
export const useBatchDeleteIssues = () =>
  useWorkspaceMutation(batchDeleteIssuesOptions(useQueryClient(), useWorkspaceId()))
