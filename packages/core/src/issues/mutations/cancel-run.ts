import { useQueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { refresh } from '../../cache/entries.ts'
import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { issueKeys } from '../keys.ts'

/** Stops a run of an issue, by its id. */
export function useCancelIssueRun(issueId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation(
    {
      mutationFn: (taskId: string) => api.cancelTask(issueId, taskId),
      onSettled: () => refresh(cache, issueKeys.tasks(issueId)),
    },
    issueId,
  )
}

/** Begins a run that failed anew. */
export function useRerunIssue(issueId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation(
    {
      mutationFn: (taskId: string) => api.rerunIssue(issueId, taskId),
      onSettled: () => refresh(cache, issueKeys.tasks(issueId)),
    },
    issueId,
  )
}
