import { useQueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { refresh } from '../../cache/entries.ts'
import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { issueKeys } from '../keys.ts'

/** Cancels a run of this issue. The variable is the run's id. */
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

/** Restarts a failed run. */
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
