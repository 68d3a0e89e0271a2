import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import { useQueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { IssueWorkflowInput } from '../api/endpoints/workflows.ts'
import { refresh } from '../cache/entries.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { useWS } from '../realtime/ws-context.ts'
import { issueWorkflowKeys } from './keys.ts'

/** The server tells every window of a change, this one too. Only without a connection, or after a failure, the list is read here. */
function useWorkflowWrite<Variables, Answer>(write: (variables: Variables) => Promise<Answer>) {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const { getStatus } = useWS()
  return useWorkspaceMutation({
    mutationFn: write,
    onSettled(_answer, error) {
      if (error || getStatus() !== 'connected') refresh(cache, issueWorkflowKeys.all(ws))
    },
  })
}

export const useCreateIssueWorkflow = () =>
  useWorkflowWrite((data: IssueWorkflowInput) => api.createIssueWorkflow(data))

export const useUpdateIssueWorkflow = () =>
  useWorkflowWrite(({ id, ...data }: IssueWorkflowInput & { id: string }) => api.updateIssueWorkflow(id, data))

export const useDeleteIssueWorkflow = () => useWorkflowWrite((id: string) => api.deleteIssueWorkflow(id))
