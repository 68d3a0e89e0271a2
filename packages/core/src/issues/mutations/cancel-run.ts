/*
 * Both hooks act on one run of an issue and reread that issue's runs afterwards, whether the
 * request succeeded or failed. Cancelling is sent directly, while a restart goes through
 * `createOnce` with a way to look up a run that an earlier attempt already created.
 */
import { useQueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { createOnce } from '../../api/lost-answers.ts'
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

function rerun(issueId: string, taskId: string): Promise<unknown> {
  const here = api.here()
  return createOnce({
    key: `rerun ${taskId}`,
    send: () => here.rerunIssue(issueId, taskId),
    // A restarted run names the run it came from in `parent_task_id`, so a listed run with this
    // parent counts as the same restart.
    findSame: async () => (await here.listTasksByIssue(issueId)).filter((task) => task.parent_task_id === taskId),
  })
}

/** Restarts a failed run. */
export function useRerunIssue(issueId: string) {
  const cache = useQueryClient()
  return useWorkspaceMutation(
    {
      mutationFn: (taskId: string) => rerun(issueId, taskId),
      onSettled: () => refresh(cache, issueKeys.tasks(issueId)),
    },
    issueId,
  )
}
