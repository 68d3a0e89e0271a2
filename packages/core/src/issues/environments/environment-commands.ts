import { queryOptions, useQueryClient } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { refresh } from '../../cache/entries.ts'
import { useWorkspaceMutation } from '../../platform/use-workspace-mutation.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import { issueKeys } from '../keys.ts'

export const environmentCommandKeys = {
  command: (issueId: string, commandId: string) => ['environment-commands', issueId, commandId] as const,
}

const POLL_MS = 1000

/** A command for a machine. Polled until the machine has answered. */
export const issueEnvironmentCommandOptions = (issueId: string, commandId: string) =>
  queryOptions({
    queryKey: environmentCommandKeys.command(issueId, commandId),
    queryFn: () => api.getIssueEnvironmentCommand(issueId, commandId),
    enabled: issueId !== '' && commandId !== '',
    staleTime: Infinity,
    refetchInterval: ({ state }) => state.data?.status === 'pending' && POLL_MS,
  })

export type EnvironmentControl =
  | { action: 'stop' | 'restart'; environmentId: string }
  /** Starts an environment with the code of the agent run `task_id`. */
  | { action: 'start'; body: { task_id: string; repo: string; name: string } }

/** Sends a command to the machine of an environment. Its outcome appears in the issue's list of environments. */
export function useControlIssueEnvironment(issueId: string) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  return useWorkspaceMutation(
    {
      mutationFn(control: EnvironmentControl) {
        if (control.action === 'start') return api.startIssueEnvironment(issueId, control.body)
        if (control.action === 'stop') return api.stopIssueEnvironment(issueId, control.environmentId)
        return api.restartIssueEnvironment(issueId, control.environmentId)
      },
      onSettled: () => refresh(cache, issueKeys.environments(ws, issueId)),
    },
    issueId,
  )
}
